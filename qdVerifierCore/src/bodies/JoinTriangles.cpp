/*
 * Rebuilds the edges and normals of a surface from its triangles alone. Each triangle yields three
 * sides, and opposite sides between the same points are paired into edges. Sides that stay single
 * bound holes; these get cover triangles, whose sides go through the same pairing together with
 * the single ones. Normals come last, so that they include the covers.
 */
#include "qdVerifierCore/src/bodies/JoinTriangles.h"

#include "foundation/qdvDsu.h"
#include "meshes/TriangleSides.h"
#include "qdVerifierCore/src/bodies/ClosedSurface.h"

#include <algorithm>
#include <utility>

namespace Verifier::SI
{
namespace
{
using Vector = ClosedSurface::Vector;
using Side = cadcam::TriangleSide;

void AddSides(const std::vector<ClosedSurface::Triangle>& triangles, std::size_t first, std::vector<Side>& sides)
{
    sides.reserve(sides.size() + 3 * (triangles.size() - first));
    for (std::size_t i = first; i < triangles.size(); ++i)
        cadcam::AddSides(static_cast<std::uint32_t>(i), triangles[i].corners, sides);
}

/// Makes an edge of each two sides that run in opposite directions between the same points. Returns the remaining
/// sides.
std::vector<Side> PairSides(std::vector<Side> sides, std::vector<ClosedSurface::Edge>& edges)
{
    edges.reserve(edges.size() + sides.size() / 2);
    std::vector<Side> single;
    cadcam::ForEachEdge(sides,
        [&](std::span<const Side> edge)
        {
            // The pairing relies on the downward sides standing before the upward ones in each
            // group. With one downward and two upward sides, one edge is made and one upward side
            // stays single.
            auto upwards = std::ranges::find_if(edge, &Side::isUpwards);
            auto downwards = edge.begin();
            const auto lastDownwards = upwards;
            for (; downwards != lastDownwards && upwards != edge.end(); ++downwards, ++upwards)
                edges.push_back({edge[0].low, edge[0].high, upwards->number / 3, downwards->number / 3});
            single.insert(single.end(), downwards, lastDownwards);
            single.insert(single.end(), upwards, edge.end());
        });
    return single;
}

/// Covers each hole with triangles around a new point in its middle.
void CoverHoles(ClosedSurface& surface, const std::vector<Side>& openSides)
{
    // Open sides that are connected through common points count as one hole, so two holes that
    // touch in a point share one middle.
    qdvDsu holes(surface.points.size());
    for (const Side& side : openSides)
        holes.Unite(side.low, side.high);

    struct Middle
    {
        Vector sum;
        double count = 0;
        std::uint32_t point = 0;
    };
    // Indexed by the point that represents a hole, so most entries stay unused.
    std::vector<Middle> middles(surface.points.size());
    for (const Side& side : openSides)
    {
        Middle& middle = middles[holes.Find(side.low)];
        // Adding only the start of each side counts every point of a simple loop once.
        middle.sum += surface.points[side.GetStart()];
        ++middle.count;
    }
    for (const Side& side : openSides)
    {
        Middle& middle = middles[holes.Find(side.low)];
        // 0 can mean "not created yet", because a new point is appended behind the existing ones
        // and never gets index 0.
        if (middle.point == 0)
        {
            middle.point = static_cast<std::uint32_t>(surface.points.size());
            surface.points.push_back(middle.sum / middle.count);
        }
        // End and start are swapped so that the cover runs against the open side and can pair with
        // it. The middle must stay the last corner, since callers recognise covers by it.
        surface.triangles.push_back({{side.GetEnd(), side.GetStart(), middle.point}, {}});
    }
}
} // namespace

void ComputeNormals(ClosedSurface& surface)
{
    for (auto& [corners, normal, cornerNormals] : surface.triangles)
    {
        const Vector& origin = surface.points[corners[0]];
        const Vector across = Cross(surface.points[corners[1]] - origin, surface.points[corners[2]] - origin);
        const double length = Length(across);
        // A triangle without area gets a zero normal instead of a division by zero.
        normal = length > 0 ? across / length : Vector{};
    }
}

void JoinTriangles(ClosedSurface& surface)
{
    std::vector<Side> sides;
    AddSides(surface.triangles, 0, sides);
    surface.edges.clear();
    if (sides = PairSides(std::move(sides), surface.edges); !sides.empty())
    {
        const std::size_t count = surface.triangles.size();
        CoverHoles(surface, sides);
        // Only the sides of the covers join the single ones, so edges that were already found are
        // not made twice.
        AddSides(surface.triangles, count, sides);
        PairSides(std::move(sides), surface.edges);
    }
    ComputeNormals(surface);
}
} // namespace Verifier::SI
