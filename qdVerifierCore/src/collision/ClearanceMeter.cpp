/*
 * Finds how near an obstacle comes to each chunk of a stock, and where. Mesh corners inside the
 * material count as distance 0, while the surface is triangulated block by block on several
 * threads and measured against the obstacle. Both ways end in one record per chunk behind a mutex,
 * whose distance gives the limit for further searches, so the work shrinks as nearer places turn
 * up. Results are read without that lock, so all measuring must have ended before.
 */
#include "qdVerifierCore/src/collision/ClearanceMeter.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdOpenMPParams.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/triangulation/blocks/BlockGrid.h"
#include "qdVerifierCore/src/triangulation/crossings/BlockCrossings.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>

namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;
using ExactPoint = cadcam::TriangleTree::ExactPoint;
using Dual::operator+;

/// The chunk that holds a place, if the nails of each board have material all around it.
std::optional<std::int32_t> FindChunk(const qdvExtFieldWorkpiece& stock, const Point& place)
{
    std::optional<std::int32_t> chunk;
    qdvBoard::Room room;
    for (const qdvListSurface& board : stock.GetSurfaces())
    {
        const float height = board.ToBoard({place, place}).min.z;
        // Looks at the nails within one nail distance around the place. A single one without
        // material at this height, or no nail at all, means that the place isn't surely inside.
        const qdvNailRect nails = board.FindNails(board.ToBoard({place, place}).Grown(stock.GetPrecision()));
        bool isInside = !nails.IsEmpty();
        nails.ForEach(
            [&](std::int32_t i, std::int32_t j)
            {
                const auto* const found = qdvBoard::FindMaterial(board.ReadNail(board.GetIndex(i, j), room), height);
                isInside &= found != nullptr;
                chunk = found ? found->data.chunkId : chunk;
            });
        if (!isInside)
            return std::nullopt;
    }
    return chunk;
}
} // namespace

// The tolerance is taken off again in the results, so the search must go that much farther: a
// reach of 5 with a tolerance of 0.1 looks up to 5.1. `m_tolerance` must be declared before
// `m_reach`, which is computed from it.
ClearanceMeter::ClearanceMeter(const qdvExtFieldWorkpiece& stock, float reach)
    : m_stock(stock), m_tolerance(stock.GetNailTolerance()), m_reach(reach + m_tolerance)
{
}

// Tests corners only. Where a mesh cuts through material without a corner in it, the surface has
// to show the contact.
void ClearanceMeter::MeasureInside(const cadcam::TriangleTree& mesh, const MATH::Frame<float>& placement)
{
    for (const cadcam::TriangleTree::Triangle& triangle : mesh.GetTriangles())
        for (const Point& corner : triangle.corners)
        {
            const Point place = placement.Transform(corner);
            if (!m_stock.GetStockBox().Contains(place))
                continue;
            if (const std::optional<std::int32_t> chunk = FindChunk(m_stock, place))
                Add({0, place, *chunk});
        }
}

void ClearanceMeter::MeasureSurface(
    const qdvWorkpiece::Box& region, const cadcam::TriangleTree& obstacle, const Placer& place)
{
    // Shifts ids so that they pass through the triangulation as surface kinds: `kNone` becomes
    // `kAnyKind`, and an id that is n higher becomes `kAnyKind` + n. The loop over the triangles
    // shifts them back.
    constexpr std::int32_t kNoChunk = qdvVertexData::kNone - static_cast<std::int32_t>(Dual::kAnyKind);
    const auto findKind = [](const qdvVertexData& data, const Point&)
    { return static_cast<Dual::SurfaceKind>(data.chunkId - kNoChunk); };
    const Dual::SurfaceTolerance tolerance{.surface = 0, .kinds = 0, .keepsApart = true};
    const std::int32_t threadCount = qdOpenMPParams::GetThreadCount();
    const qdvWorkpiece::Box space = region.Grown(m_stock.GetPrecision()); // walls stand beside the last nails
    const auto axes = Dual::BlockCrossings::GetAxes(m_stock);
    Dual::Place first; // grid points around the cells whose surface reaches into the space
    Dual::Place end;
    for (int axis = 0; axis < 3; ++axis)
    {
        const auto lines = SI::FindLines(axes[axis], {space.min[axis], space.max[axis]});
        first[axis] = lines.first - 2;
        end[axis] = lines.last + 3;
    }
    const Dual::BlockGrid grid(m_stock);
    const Dual::BlockRange range = grid.FindBlocks(space);
    const std::vector<std::int32_t> blocks = grid.FindSurface(m_stock, range, threadCount);
    misc::ParallelFor(
        static_cast<std::int32_t>(blocks.size()),
        [&](std::int32_t i)
        {
            const Dual::Place block = Dual::BlockGrid::GetFirstPoint(range.GetPlace(blocks[i]));
            Dual::Place firstPoint;
            Dual::Place size;
            for (int axis = 0; axis < 3; ++axis)
            {
                // Cuts the block down to the points that matter, so that blocks at the rim of the
                // region are triangulated only in part.
                firstPoint[axis] = std::max(block[axis], first[axis]);
                size[axis] = std::min(block[axis] + Dual::kWholeBlock[axis], end[axis]) - firstPoint[axis];
            }
            if (std::ranges::min(size) < 3) // no cells of its own
                return;
            std::int32_t chunkId = qdvVertexData::kNone;
            float limit = GetLimit(chunkId);
            if (limit == 0) // chunks aren't marked, so that one collision tells all
                return;
            const auto getPoint = [&axes](const Dual::Place& p)
            { return ExactPoint(axes[0].GetLine(p[0]), axes[1].GetLine(p[1]), axes[2].GetLine(p[2])); };
            const ExactPoint low = getPoint(firstPoint);
            // Half the diagonal, so a ball of this radius around the middle holds the whole block.
            // If it is 3 and the limit is 5, an obstacle more than 8 away from the middle can't
            // come within 5 of anything in the block.
            const ExactPoint toMiddle = (getPoint(firstPoint + size) - low) / 2;
            const ExactPoint middle = low + toMiddle;
            bool isNear = true;
            // A triangle shrunk to one point lets the middle take the same way through `place` as
            // real triangles do. This test comes before the triangulation, which it can spare.
            place({middle, middle, middle}, [&](const Corners&, const Corners& placed)
                { isNear = obstacle.FindNearest(placed[0], limit + Length(toMiddle)).has_value(); });
            if (!isNear)
                return;

            const auto measure = [&](const Corners& piece, const Corners& placed)
            {
                // The distance is measured on the placed piece, but the point is taken from the
                // unplaced one, so that it lies in stock coordinates. The smaller limit then holds
                // for the triangles that follow.
                if (const auto found = obstacle.FindNearest(placed, limit))
                    limit = Add({static_cast<float>(found->distance),
                        Point(found->GetPoint(std::span<const ExactPoint>(piece))), chunkId});
            };
            const Dual::BlockSurface surface =
                Dual::MakeBlockSurface(m_stock, firstPoint, findKind, tolerance, nullptr, size);
            for (const auto& [corners, normal, kind] : surface.triangles)
            {
                // Each chunk has its own limit. It is fetched again only when the chunk changes,
                // as that takes the lock.
                if (const std::int32_t id = static_cast<std::int32_t>(kind) + kNoChunk; id != chunkId)
                {
                    chunkId = id;
                    limit = GetLimit(id);
                }
                const auto getCorner = [&](int corner) { return ExactPoint(surface.vertices[corners[corner]]); };
                // Nothing can be nearer than a contact, so the other triangles of a touched chunk
                // are skipped.
                if (limit > 0)
                    place({getCorner(0), getCorner(1), getCorner(2)}, measure);
            }
        },
        threadCount);
}

/// What a distance must fall below to count; 0 when the obstacle touches the chunk.
float ClearanceMeter::GetLimit(std::int32_t chunkId)
{
    const std::lock_guard lock(m_mutex);
    const auto found = m_clearances.find(chunkId);
    // A new place must be nearer by more than the tolerance, which spares searches for tiny gains.
    // With a tolerance of 0.1, a distance of 0.3 gives the limit 0.2, and one of 0.05 gives 0 and
    // counts as touching.
    return found == m_clearances.end() ? m_reach : std::max(0.0f, found->second.distance - m_tolerance);
}

/// Returns the new limit.
float ClearanceMeter::Add(const Clearance& clearance)
{
    {
        // The lock ends with this block because `GetLimit` takes the same mutex. Another thread
        // may have added a nearer place since the caller got its limit, so the distance is
        // compared again here.
        const std::lock_guard lock(m_mutex);
        const auto [found, isNew] = m_clearances.emplace(clearance.chunkId, clearance);
        if (!isNew && clearance.distance < found->second.distance)
            found->second = clearance;
    }
    return GetLimit(clearance.chunkId);
}

std::vector<Clearance> ClearanceMeter::GetAll() const
{
    std::vector<Clearance> all;
    // Places nearer by less than the tolerance may have been passed over, so it is taken off to
    // keep the result from being too high.
    for (const auto& [chunkId, clearance] : m_clearances)
        all.push_back({std::max(0.0f, clearance.distance - m_tolerance), clearance.place, chunkId});
    return all;
}
} // namespace Verifier
