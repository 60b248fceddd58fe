#include "qdVerifierCore/src/collision/MeasureTurnedClearance.h"

#include "meshes/qdTMesh.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/CutRevolvedRegion.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedRegion.h"
#include "qdVerifierCore/src/collision/EdgeFinder.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/nails/qdvNailCallback.h"
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"
#include "qdVerifierCore/src/turning/SweepBody.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;

/// Keeps a place of every chunk that a check meets.
class Hits : public qdvNailCallbackDoNothing
{
public:
    Hits(const qdvListSurface& board, std::map<std::int32_t, Point>& places) : m_board(board), m_places(places) {}

    bool NeedsNails() const override { return true; }
    void NailChanged(std::uint32_t i, std::uint32_t j, float heightOffset, const qdvNailChange& change,
        const qdvNailChange&) override
    {
        const Point place{m_board.GetFirstAxis().GetCoordinate(static_cast<std::int32_t>(i)),
            m_board.GetSecondAxis().GetCoordinate(static_cast<std::int32_t>(j)), change.low + heightOffset};
        m_places.emplace(change.lowData->chunkId, util::FromNewZ(m_board.GetDirection(), place));
    }

private:
    const qdvListSurface& m_board;
    std::map<std::int32_t, Point>& m_places;
};

struct Edge
{
    Point place;
    double along; ///< the axis
    double radius;
    std::int32_t chunkId;
};

/// Points of the edges that the nails don't show, over the whole stock.
std::vector<Edge> FindEdges(const qdvExtFieldWorkpiece& workpiece, const qdvSpindleAxis& axis)
{
    constexpr float kFar = qdvListSurface::AlignedBox::kFar;
    const EdgeFinder finder(workpiece);
    std::vector<Edge> all;
    std::vector<Point> edges;
    for (const qdvListSurface& board : workpiece.GetSurfaces())
        for (std::int32_t j = 0; j < board.GetSecondAxis().count; ++j)
            for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
                for (std::size_t entry = 0; entry + 1 < board.GetNail(i, j).size(); entry += 2)
                {
                    edges.clear();
                    finder.Find(board, i, j, entry, -kFar, kFar, edges);
                    for (const Point& edge : edges)
                    {
                        const auto place = axis.ToSpindle(qdvSpindleAxis::Vector(edge));
                        all.push_back(
                            {edge, place.x, std::hypot(place.y, place.z), board.GetNail(i, j)[entry].data.chunkId});
                    }
                }
    return all;
}

bool Contains(const SI::qdvRevolvedRegion& region, const Edge& edge)
{
    if (edge.along < region.GetLengths().first || edge.along > region.GetLengths().last ||
        edge.radius < region.GetRadii().first || edge.radius > region.GetRadii().last)
        return false;
    thread_local std::vector<SI::qdvRevolvedRegion::Interval> intervals;
    region.FindRadii(edge.along, intervals);
    return std::ranges::any_of(intervals, [&](const SI::qdvRevolvedRegion::Interval& interval)
        { return interval.low.place <= edge.radius && edge.radius <= interval.high.place; });
}

/// A place of each chunk that passes a region.
std::map<std::int32_t, Point> FindHits(const SI::qdvRevolvedRegion& region, VerifierUtil::TurningRotaryAxis spindle,
    qdvExtFieldWorkpiece& workpiece, const std::vector<Edge>& edges)
{
    std::map<std::int32_t, Point> places;
    for (qdvListSurface& board : workpiece.GetSurfaces())
    {
        Hits hits(board, places);
        const IntersectorCallContext check{.options = {},
            .reportsNails = true,
            .caller = {{&hits}, board.GetNailDirection()},
            .renderProxy = {},
            .cuts = false};
        SI::CutRevolvedRegion(region, spindle, board, {}, check);
    }
    for (const Edge& edge : edges)
        if (!places.contains(edge.chunkId) && Contains(region, edge))
            places.emplace(edge.chunkId, edge.place);
    return places;
}
} // namespace

std::vector<Clearance> MeasureTurnedClearance(qdvExtFieldWorkpiece& workpiece, const cadcam::qdTMesh<float>& mesh,
    const MATH::Frame<float>& placement, std::span<const float> distances)
{
    const VerifierUtil::TurningRotaryAxis spindle = workpiece.GetSpindleState().GetTurningAxis();
    const qdvSpindleAxis axis(spindle);
    const double tolerance = 0.01 * workpiece.GetPrecision();
    workpiece.PrepareForDivisionCount(1);
    const qdvTurnedSpace material = FindMaterialAround(axis, workpiece, {});
    std::vector<Edge> edges;
    std::map<std::int32_t, Clearance> nearest;
    for (const float distance : distances)
    {
        cadcam::qd2dRegion swept;
        SweepBody(mesh, axis, placement, placement, {material, distance + 2 * tolerance, tolerance, false}, swept);
        SI::qdvRevolvedRegion region;
        region.Add(swept);
        if (region.IsEmpty())
            break;
        if (edges.empty())
            edges = FindEdges(workpiece, axis);
        const std::map<std::int32_t, Point> hits = FindHits(region, spindle, workpiece, edges);
        if (hits.empty())
            break;
        for (const auto& [chunkId, place] : hits)
            nearest[chunkId] = {distance, place, chunkId};
    }
    std::vector<Clearance> clearances;
    for (const auto& [chunkId, clearance] : nearest)
        clearances.push_back(clearance);
    return clearances;
}
} // namespace Verifier
