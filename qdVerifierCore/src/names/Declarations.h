/*
 * Forward declarations let headers use these types by pointer or reference without including their
 * definitions. Code that calls a member, needs the size or derives from one has to include the
 * full header. Keep `class` and `struct` as in the definition, since some compilers put the
 * keyword into linker names.
 */
#pragma once

/// For headers that only name them.
class qdKinetraVerifierProgressHandler;

namespace Verifier
{
class ActiveTools;
class CallLock;
class CurrentSimulation;
class CurrentStock;
struct IntersectorCallContext;
class RemovedVolumes;
class SimulationEvent;
struct StockForm;
struct StoredPlayer;
class qdvAbstractNailCallback;
struct qdvAdditionalMoveParameters;
class qdvAdditionalToolData;
class qdvBoard;
class qdvDebugDrawGroup;
class qdvExtFieldWorkpiece;
class qdvFieldInterleaving;
class qdvGeneralLinearToolTrace;
class qdvListSurface;
struct qdvMoveConstantVertexData;
class qdvParameters;
class qdvRevolvedLinearToolTrace;
class qdvRevolvedToolElementProfileData;
class qdvSimulationList;
class qdvSimulationPlayer;
class qdvSpindleAxis;
struct qdvTimeTrackedParameters;
class qdvTool;
class qdvToolElement;
class qdvToolMove;
struct qdvToolMoveSimulationResults;
struct qdvToolSection;
class qdvToolTrace;
struct qdvVertexData;
struct qdvView;
class qdvWorkpiece;
} // namespace Verifier
