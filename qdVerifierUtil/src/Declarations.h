/*
 * Introduces these types as incomplete ones: enough for pointers and references, while using a
 * member or the size takes the full definition.
 */
#pragma once

/// For headers that only name them.
namespace VerifierUtil
{
struct GougeReport;
class NotificationHandler;
class qdMove;
class qdvAbstractRendererBase;
class qdvChunkDetectionHandler;
struct qdvCollisionColorMode;
class qdvInitStockCylinder;
class qdvInitStockGeometry;
class qdvInitStockMesh;
class qdvInitStockRevolved;
struct qdvToolBehavior;
struct qdvToolElementBehavior;
class RefineNotifier;
class StaticSimulationData;
struct TargetData;
struct ToolChunkCollisions;
} // namespace VerifierUtil
