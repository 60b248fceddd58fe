/*
 * Closes a triangle mesh, then finds its edges and normals. Each side of a triangle is matched
 * with the opposite side of a neighbour; sides left over border a hole, which gets a fan of
 * triangles around one new point. The matching then runs again so that the edges include the fans,
 * and the normals come last so that the fans get theirs. Points and triangles are only appended,
 * so existing indices stay valid.
 */
#include "qdVerifierCore/SolidIntersection/src/surfaces/JoinTriangles.h"

#include "meshes/SortByNumber.h"
#include "qdVerifierCore/SolidIntersection/src/surfaces/ClosedSurface.h"

#include <algorithm>
#include <numeric>
#include <tuple>
#include <utility>

namespace Verifier::SI
{
namespace
{
using Vector = ClosedSurface::Vector;
using DirectedEdge = std::pair<std::uint32_t, std::uint32_t>;

/// Finds the edges between triangles, and returns those that have a triangle on their left only.
std::vector<DirectedEdge> PairEdges(
    const std::vector<ClosedSurface::Triangle>& triangles, std::vector<ClosedSurface::Edge>& edges)
{
    // One side of a triangle, its ends in ascending order so that both neighbours of an edge yield
    // the same key: a side from 7 to 3 has low 3, high 7 and is not upwards.
    struct Side
    {
        std::uint32_t low;
        std::uint32_t high;
        std::uint32_t triangle;
        bool isUpwards;
    };
    std::vector<Side> sides;
    sides.reserve(3 * triangles.size());
    for (std::uint32_t i = 0; i < triangles.size(); ++i)
        for (int k = 0; k < 3; ++k)
        {
            const std::uint32_t from = triangles[i].corners[k];
            const std::uint32_t to = triangles[i].corners[(k + 1) % 3];
            sides.push_back({std::min(from, to), std::max(from, to), i, from < to});
        }
    // The loop below needs all sides of an edge next to each other, the downward ones first.
    cadcam::SortByNumber(
        sides, [](const Side& s) { return s.low; },
        [](const Side& a, const Side& b)
        { return std::tie(a.high, a.isUpwards, a.triangle) < std::tie(b.high, b.isUpwards, b.triangle); });

    edges.clear();
    edges.reserve(sides.size() / 2);
    std::vector<DirectedEdge> openEdges;
    for (auto first = sides.begin(); first != sides.end();)
    {
        const auto last = std::find_if(
            first, sides.end(), [&](const Side& s) { return s.low != first->low || s.high != first->high; });
        auto upwards = std::find_if(first, last, [](const Side& s) { return s.isUpwards; });
        auto downwards = first;
        const auto lastDownwards = upwards;
        // An edge with one downward and two upward sides gives one pair and one open edge from low
        // to high.
        for (; downwards != lastDownwards && upwards != last; ++downwards, ++upwards)
            edges.push_back({first->low, first->high, upwards->triangle, downwards->triangle});
        for (; downwards != lastDownwards; ++downwards)
            openEdges.emplace_back(first->high, first->low);
        for (; upwards != last; ++upwards)
            openEdges.emplace_back(first->low, first->high);
        first = last;
    }
    return openEdges;
}

/// Covers every hole with triangles that meet in its middle.
void CoverHoles(ClosedSurface& surface, const std::vector<DirectedEdge>& openEdges)
{
    // Open edges linked through shared points form one hole, so two holes that touch in a corner
    // get a common middle.
    std::vector<std::uint32_t> parents(surface.points.size());
    std::iota(parents.begin(), parents.end(), 0u);
    const auto findHole = [&parents](std::uint32_t point)
    {
        while (parents[point] != point)
            point = parents[point] = parents[parents[point]];
        return point;
    };
    for (const auto& [from, to] : openEdges)
        parents[findHole(from)] = findHole(to);

    struct Middle
    {
        Vector sum;
        double count = 0;
        std::uint32_t point = 0;
    };
    std::vector<Middle> middles(surface.points.size());
    for (const auto& [from, to] : openEdges)
    {
        Middle& middle = middles[findHole(from)];
        middle.sum += surface.points[from];
        ++middle.count;
    }
    for (const auto& [from, to] : openEdges)
    {
        Middle& middle = middles[findHole(from)];
        // Zero can stand for "not made yet", since new points are numbered after the existing
        // ones.
        if (middle.point == 0)
        {
            middle.point = static_cast<std::uint32_t>(surface.points.size());
            surface.points.push_back(middle.sum / middle.count);
        }
        // Running the open edge backwards makes this triangle its missing partner, facing the same
        // way as the neighbour.
        surface.triangles.push_back({{to, from, middle.point}, {}});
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
        // A triangle without area gets a zero normal, not a division by zero.
        normal = length > 0 ? across / length : Vector{};
    }
}

void JoinTriangles(ClosedSurface& surface)
{
    if (const auto openEdges = PairEdges(surface.triangles, surface.edges); !openEdges.empty())
    {
        CoverHoles(surface, openEdges);
        PairEdges(surface.triangles, surface.edges);
    }
    ComputeNormals(surface);
}
} // namespace Verifier::SI
