#include "qdVerifierCore/src/bodies/JoinTriangles.h"

#include "foundation/qdvDsu.h"
#include "meshes/SortByNumber.h"
#include "qdVerifierCore/src/bodies/ClosedSurface.h"

#include <algorithm>
#include <tuple>
#include <utility>

namespace Verifier::SI
{
namespace
{
using Vector = ClosedSurface::Vector;

/// Of a triangle, from one of its points to the next.
struct Side
{
    std::uint32_t low;
    std::uint32_t high;
    std::uint32_t triangle;
    bool isUpwards;

    std::uint32_t GetStart() const { return isUpwards ? low : high; }
    std::uint32_t GetEnd() const { return isUpwards ? high : low; }
};

void AddSides(const std::vector<ClosedSurface::Triangle>& triangles, std::size_t first, std::vector<Side>& sides)
{
    sides.reserve(sides.size() + 3 * (triangles.size() - first));
    for (std::size_t i = first; i < triangles.size(); ++i)
        for (int k = 0; k < 3; ++k)
        {
            const std::uint32_t from = triangles[i].corners[k];
            const std::uint32_t to = triangles[i].corners[(k + 1) % 3];
            sides.push_back({std::min(from, to), std::max(from, to), static_cast<std::uint32_t>(i), from < to});
        }
}

/// Makes edges of the sides that run against each other, and returns the others.
std::vector<Side> PairSides(std::vector<Side> sides, std::vector<ClosedSurface::Edge>& edges)
{
    cadcam::SortByNumber(
        sides, [](const Side& s) { return s.low; },
        [](const Side& a, const Side& b)
        { return std::tie(a.high, a.isUpwards, a.triangle) < std::tie(b.high, b.isUpwards, b.triangle); });

    edges.reserve(edges.size() + sides.size() / 2);
    std::vector<Side> single;
    for (auto first = sides.begin(); first != sides.end();)
    {
        const auto last = std::find_if(
            first, sides.end(), [&](const Side& s) { return s.low != first->low || s.high != first->high; });
        auto upwards = std::find_if(first, last, [](const Side& s) { return s.isUpwards; });
        auto downwards = first;
        const auto lastDownwards = upwards;
        for (; downwards != lastDownwards && upwards != last; ++downwards, ++upwards)
            edges.push_back({first->low, first->high, upwards->triangle, downwards->triangle});
        single.insert(single.end(), downwards, lastDownwards);
        single.insert(single.end(), upwards, last);
        first = last;
    }
    return single;
}

/// Covers every hole with triangles that meet in its middle.
void CoverHoles(ClosedSurface& surface, const std::vector<Side>& openSides)
{
    qdvDsu holes(surface.points.size());
    for (const Side& side : openSides)
        holes.Unite(side.low, side.high);

    struct Middle
    {
        Vector sum;
        double count = 0;
        std::uint32_t point = 0;
    };
    std::vector<Middle> middles(surface.points.size());
    for (const Side& side : openSides)
    {
        Middle& middle = middles[holes.Find(side.low)];
        middle.sum += surface.points[side.GetStart()];
        ++middle.count;
    }
    for (const Side& side : openSides)
    {
        Middle& middle = middles[holes.Find(side.low)];
        if (middle.point == 0)
        {
            middle.point = static_cast<std::uint32_t>(surface.points.size());
            surface.points.push_back(middle.sum / middle.count);
        }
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
        AddSides(surface.triangles, count, sides);
        PairSides(std::move(sides), surface.edges);
    }
    ComputeNormals(surface);
}
} // namespace Verifier::SI
