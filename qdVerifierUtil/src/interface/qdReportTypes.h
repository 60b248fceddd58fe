#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/qdstring.h"
#include "meshes/Declarations.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <cstdint>
#include <vector>

namespace VerifierUtil
{
/// A mesh that the stock is compared with.
struct TargetData
{
    misc::qdAutoPointer<cadcam::qdTMesh<float>> mesh;
    float gougeThreshold = -0.1f; ///< a deviation below it is a gouge
    float excessThreshold = 0.1f; ///< a deviation above it is excess material
    float red = 0;
    float green = 0;
    float blue = 0;
    float alpha = 1;
};

/// The order of a list of gouges or excesses.
enum class GougeExcessReportMode : std::int32_t
{
    ByMove,              ///< regions without a move last
    ByDeviation,         ///< largest gouge first
    ByDeviationReversed, ///< largest excess first
    AsFound              ///< neither sorted nor cut to the maximum size
};

/// What the single calls set; hosts don't need it.
struct GougeExcessSettings
{
    GougeExcessReportMode m_gougeReportMode = GougeExcessReportMode::ByMove;
    GougeExcessReportMode m_excessReportMode = GougeExcessReportMode::ByMove;
    std::int32_t m_maxGougeExcessReportSize = 100;
    float m_gougeThreshold = -0.1f;
    float m_excessThreshold = 0.1f;
    float m_deviationOffset = 0;
    bool m_zGougeEnabled = false;
};

/// One region of a gouge or excess list.
struct GougeReport
{
    float deviation = 0; ///< the extreme one of the region, less the offset
    float x = 0;
    float y = 0;
    float z = 0;
    /// The id of the causing move without its fraction; -1 when no move touched the region. It may also be a move that
    /// came with `LoadStock`: hosts that number each operation from 1 tell them by the description or the tool.
    std::int32_t move = -1;
    misc::qdstring description;
    std::int32_t toolId = -1; ///< the host's number
    std::int32_t target = -1; ///< counts from 0
    float moveId = -1;
};

/// One contact of a collision mesh with the stock.
struct MeshCollisionReport
{
    std::int32_t meshId = 0;
    float safetyDistance = 0; ///< the one that the stock violates
    std::int32_t safetyDistanceIndex = 0;
    float x = 0; ///< of the place of the stock that is nearest to the mesh
    float y = 0;
    float z = 0;
    std::int32_t chunkId = -1; ///< needs `SetCollidingChunksEnabled`
};

/// The chunks that each part of the tool touched in a move, once for every contact.
struct ToolChunkCollisions
{
    std::vector<std::int32_t> flute;
    std::vector<std::int32_t> shaft;
    std::vector<std::int32_t> arbor;
    std::vector<std::int32_t> holder;
};

/// What still counts as the same stock.
struct DebugCompareStockSettings
{
    float relativeTolerance = 0; ///< of heights, as a share of the stock's largest coordinate
    float angleTolerance = 0;    ///< of normals, in radians
    bool ignoreMoveNumbers = false;
    bool ignoreCollisionStatus = false;
    bool ignoreGougeData = false;
};

struct DebugCompareStockResult
{
    enum class Status : std::int32_t
    {
        Identical,
        WithinTolerance,
        Different
    };

    Status status = Status::Identical;
    misc::qdstring report; ///< only when the stocks differ
};

/// The grid of the stock, which turns the indexes of nails into coordinates.
struct CuttingResult_TransformationInfo
{
    qdFieldCoordinateScaling x;
    qdFieldCoordinateScaling y;
    qdFieldCoordinateScaling z;
};

/// A stretch that a move took from a nail. Nails along Z are counted along X and Y, those along Y along Z and X, those
/// along X along Y and Z; normals have their components in that order too, the nail's last.
struct qdCuttingResultEntry
{
    std::int32_t i = 0;
    std::int32_t j = 0;
    std::int32_t move = -1; ///< counts the moves of the simulation
    float moveId = -3e38f;
    cadcam::qdTPoint3d<float> lowerNormal; ///< of the surface there
    cadcam::qdTPoint3d<float> upperNormal;
    float lower = 0; ///< may lie above `upper` when a surface moved down
    float upper = 0;
    std::uint32_t changeKind = 0; ///< 0 an end moved, 1 lowered, 2 removed, 3 split; from 4 on nothing was taken
};
static_assert(sizeof(qdCuttingResultEntry) == 52);
} // namespace VerifierUtil
