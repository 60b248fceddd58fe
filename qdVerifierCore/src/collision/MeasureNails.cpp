/*
 * Finds the smallest distance between an obstacle and each chunk by going through the nails of
 * every board in a region. The boards come one after the other, the rows of a board in parallel,
 * and all share one store of the best distances. Its limit for a chunk falls with each nearer
 * find, so later nails can be dismissed sooner. A nail is first tried as a bare line, and the
 * bodies around it are built only if that comes near enough.
 */
#include "qdVerifierCore/src/collision/MeasureNails.h"

#include "foundation/ParallelFor.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <map>
#include <mutex>

namespace Verifier
{
namespace
{
using Box = qdvListSurface::AlignedBox;
using ExactPoint = cadcam::TriangleTree::ExactPoint;

/// Keeps the smallest distance of every chunk. Threads may add to it.
class Nearest
{
public:
    /// Distances within the tolerance of each other are one.
    Nearest(float reach, float tolerance) : m_reach(reach + tolerance), m_tolerance(tolerance) {}

    /// What a distance must fall below to count; 0 when the obstacle touches the chunk.
    float GetLimit(std::int32_t chunkId)
    {
        const std::lock_guard lock(m_mutex);
        const auto found = m_clearances.find(chunkId);
        // With a reach of 5 and a tolerance of 0.1 the limit starts at 5.1. After a find at 3 it
        // is 2.9, so one at 2.95 is no longer worth storing.
        return found == m_clearances.end() ? m_reach : std::max(0.0f, found->second.distance - m_tolerance);
    }

    /// Returns the new limit.
    float Add(const Clearance& clearance)
    {
        {
            // Another thread may have stored something nearer since the caller read its limit, so
            // the distance is compared again under the lock. The block ends before GetLimit, which
            // takes the same mutex and would otherwise lock it twice.
            const std::lock_guard lock(m_mutex);
            const auto [found, isNew] = m_clearances.emplace(clearance.chunkId, clearance);
            if (!isNew && clearance.distance < found->second.distance)
                found->second = clearance;
        }
        return GetLimit(clearance.chunkId);
    }

    std::vector<Clearance> GetAll() const
    {
        // Reads without the lock, so all threads must have finished adding.
        std::vector<Clearance> all;
        for (const auto& [chunkId, clearance] : m_clearances)
            all.push_back({std::max(0.0f, clearance.distance - m_tolerance), clearance.place, chunkId});
        return all;
    }

private:
    float m_reach;
    float m_tolerance;
    std::mutex m_mutex;
    std::map<std::int32_t, Clearance> m_clearances;
};

class NailMeter
{
public:
    NailMeter(const qdvExtFieldWorkpiece& stock, const cadcam::TriangleTree& obstacle, const BodyPlacer& place,
        Nearest& nearest)
        : m_material(stock), m_obstacle(obstacle), m_place(place), m_nearest(nearest)
    {
    }

    /// Only what lies in a region of the board counts.
    void Measure(const qdvListSurface& board, const Box& region) const
    {
        // Material goes half way to the next nail, so nails just outside of the region count, too.
        // With a spacing of 1, a region from 3.2 to 4.1 is widened to 2.7 to 4.6 and takes in a
        // nail at 3.
        const auto findLines = [](const qdvListSurface::Scaling& axis, float low, float high) {
            return SI::FindLines(axis, {low - axis.spacing / 2, high + axis.spacing / 2});
        };
        const auto columns = findLines(board.GetFirstAxis(), region.min.x, region.max.x);
        const auto rows = findLines(board.GetSecondAxis(), region.min.y, region.max.y);
        if (columns.first > columns.last || rows.first > rows.last)
            return;
        const std::int32_t rowCount = rows.last - rows.first + 1;
        misc::ParallelFor(rowCount, [&](std::int32_t row) { MeasureRow(board, region, columns, rows.first + row); });
    }

private:
    void MeasureRow(
        const qdvListSurface& board, const Box& region, const SI::Range<std::int32_t>& columns, std::int32_t row) const
    {
        // The limit is kept here to avoid locking for every stretch. Other threads may have
        // lowered it meanwhile; an outdated one is too high, which costs time but loses nothing.
        std::int32_t chunkId = qdvVertexData::kNone;
        float limit = m_nearest.GetLimit(chunkId);
        std::vector<MaterialAroundNails::ConvexBody> bodies;
        const float farthest =
            MaterialAroundNails::kFarthest * std::max(board.GetFirstAxis().spacing, board.GetSecondAxis().spacing);
        for (std::int32_t column = columns.first; column <= columns.last; ++column)
        {
            const qdvNail& nail = board.GetNail(column, row);
            for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
            {
                if (nail[entry].height > region.max.z || nail[entry + 1].height < region.min.z)
                    continue;
                if (nail[entry].data.chunkId != chunkId)
                {
                    chunkId = nail[entry].data.chunkId;
                    limit = m_nearest.GetLimit(chunkId);
                }
                // The limit is cut off at exactly 0 once the obstacle touches the chunk, and
                // nothing can be nearer than that.
                if (limit == 0)
                    continue;
                // A body reaches at most `farthest` from its line. With a limit of 3 and a
                // `farthest` of 1, a line that isn't within 4 can't have a body within 3.
                MaterialAroundNails::ConvexBody line = MaterialAroundNails::GetStretch(board, column, row, entry);
                if (!FindNearest(line, limit + farthest))
                    continue;
                bodies.clear();
                m_material.Find(board, column, row, entry, bodies);
                // The quarters may be cut shorter than the nail or be missing, so the line itself
                // is measured as well.
                bodies.push_back(line);
                for (MaterialAroundNails::ConvexBody& body : bodies)
                    if (const auto found = FindNearest(body, limit))
                        limit = m_nearest.Add({static_cast<float>(found->distance),
                            cadcam::qdTPoint3d<float>(found->GetPoint(body.GetCorners())), chunkId});
            }
        }
    }

    std::optional<geom::NearestOfConvex> FindNearest(MaterialAroundNails::ConvexBody& body, float limit) const
    {
        // The nearest point is found among the placed corners but then taken from those of the
        // body, so the placer must keep both in the same order and number.
        thread_local std::vector<ExactPoint> placed;
        placed.clear();
        m_place(body, placed);
        return m_obstacle.FindNearest(placed, limit);
    }

    MaterialAroundNails m_material;
    const cadcam::TriangleTree& m_obstacle;
    // Held by reference, like the obstacle and the store, so they must outlive the meter.
    const BodyPlacer& m_place;
    Nearest& m_nearest;
};
} // namespace

std::vector<Clearance> MeasureNails(const qdvExtFieldWorkpiece& stock, const Box& region,
    const cadcam::TriangleTree& obstacle, const BodyPlacer& place, float reach)
{
    Nearest nearest(reach, stock.GetNailTolerance());
    const NailMeter meter(stock, obstacle, place, nearest);
    for (const qdvListSurface& board : stock.GetSurfaces())
        meter.Measure(board, board.ToBoard(region));
    return nearest.GetAll();
}
} // namespace Verifier
