/*
 * Declares the verifier's types by name, so that headers can use pointers and references to them
 * without their definitions; code that uses members or sizes needs the full headers.
 */
#pragma once

/// For headers that only name them.
class qdKinetraVerifierProgressHandler;

namespace Verifier
{
struct IntersectorCallContext;
class RemovedVolumes;
class qdvAbstractNailCallback;
struct qdvAdditionalMoveParameters;
class qdvAdditionalToolData;
class qdvBoard;
class qdvExtFieldWorkpiece;
class qdvFieldInterleaving;
class qdvGeneralLinearToolTrace;
class qdvListSurface;
struct qdvMoveConstantVertexData;
class qdvRevolvedLinearToolTrace;
class qdvSpindleAxis;
class qdvTool;
class qdvToolElement;
class qdvToolMove;
class qdvToolTrace;
struct qdvVertexData;
class qdvWorkpiece;
} // namespace Verifier
