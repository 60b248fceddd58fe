#include "qdVerifierCore/src/bodies/HangWalls.h"

#include "meshes/PointWelding.h"
#include "meshes/qdLine3dOctree.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierUtil/src/log/LogLine.h"

#include <algorithm>
#include <tuple>
#include <utility>

namespace Verifier
{
namespace
{
using Mesh = cadcam::qdTMesh<float>;
using Point = cadcam::qdTPoint3d<float>;
using Edge = std::pair<std::uint32_t, std::uint32_t>; ///< points, in the order in which a triangle has them
using Line = std::pair<Point, Point>;

/// The edges of one triangle only. Those that share a place but no points belong together.
std::vector<Edge> FindBorder(const Mesh& mesh)
{
    struct Side
    {
        Edge places;
        Edge points;
    };
    const auto places = cadcam::GroupEqualPoints<float>(mesh.GetPoints()).groupOfPoint;
    std::vector<Side> sides;
    for (const auto& triangle : mesh.GetTriangles())
        for (int i = 0; i < 3; ++i)
        {
            const std::uint32_t from = triangle.vertexIndices[i];
            const std::uint32_t to = triangle.vertexIndices[(i + 1) % 3];
            sides.push_back({std::minmax({places[from], places[to]}), {from, to}});
        }
    std::ranges::sort(sides, {}, &Side::places);

    std::vector<Edge> border;
    for (auto first = sides.begin(); first != sides.end();)
    {
        const auto last = std::find_if(first, sides.end(), [&](const Side& s) { return s.places != first->places; });
        if (last - first == 1)
            border.push_back(first->points);
        first = last;
    }
    return border;
}

/// A part of a line, one share of it to another.
using Stretch = std::pair<float, float>;

void TakeAway(const Stretch& gone, std::vector<Stretch>& stretches)
{
    std::vector<Stretch> left;
    for (const auto& [low, high] : stretches)
    {
        if (gone.first > low)
            left.emplace_back(low, std::min(high, gone.first));
        if (gone.second < high)
            left.emplace_back(std::max(low, gone.second), high);
    }
    stretches = std::move(left);
}

/// Where the other line runs along the first one, no farther away than that.
Stretch FindCommon(const Line& line, const Line& other, float distance)
{
    const Point way = line.second - line.first;
    const float square = Dot(way, way);
    const auto getShare = [&](const Point& point) { return Dot(point - line.first, way) / square; };
    const auto isNear = [distance](const Line& straight, const Point& point)
    {
        const Point along = Normalized(straight.second - straight.first);
        return Length(Cross(point - straight.first, along)) <= distance;
    };
    const auto areNear = [&](const Line& a, const Line& b) { return isNear(a, b.first) && isNear(a, b.second); };
    if (!(square > 0) || !(areNear(line, other) || areNear(other, line)))
        return {};
    return std::minmax({getShare(other.first), getShare(other.second)});
}

Point FindNearest(const Line& line, const Point& place)
{
    const Point way = line.second - line.first;
    return line.first + way * std::clamp(Dot(place - line.first, way) / Dot(way, way), 0.0f, 1.0f);
}

/// Where lines run along each other, patches of the surface meet. Calls `close(line, other)` for such stretches, and
/// returns the rest of the border.
template <class Close>
std::vector<Line> CloseSeams(const std::vector<Line>& border, float width, const Close& close)
{
    constexpr int kDepth = 8;
    const auto toExact = [](const Point& point) { return static_cast<cadcam::qdTPoint3d<double>>(point); };
    cadcam::qd3dBoundingBox<double> box;
    for (const auto& [from, to] : border)
    {
        box.Extend(toExact(from));
        box.Extend(toExact(to));
    }
    cadcam::qdLine3dOctree tree(box, kDepth);
    for (std::size_t i = 0; i < border.size(); ++i)
        tree.AddSegment(toExact(border[i].first), toExact(border[i].second), i, width);

    std::vector<Line> rest;
    for (std::size_t i = 0; i < border.size(); ++i)
    {
        const auto& [from, to] = border[i];
        const auto getPlace = [&](float share) { return from + (to - from) * share; };
        std::vector<Stretch> stretches{{0.0f, 1.0f}};
        for (const std::uint64_t other : tree.GetElementsOfSegment(toExact(from), toExact(to)))
        {
            if (other == i)
                continue;
            const auto [first, last] = FindCommon(border[i], border[other], width);
            const Stretch common{std::max(first, 0.0f), std::min(last, 1.0f)};
            if (common.first >= common.second)
                continue;
            TakeAway(common, stretches);
            const Line own{getPlace(common.first), getPlace(common.second)};
            if (i < other)
                close(own, Line{FindNearest(border[other], own.first), FindNearest(border[other], own.second)});
        }
        for (const auto& [low, high] : stretches)
            rest.emplace_back(getPlace(low), getPlace(high));
    }
    return rest;
}
} // namespace

void HangWalls(Mesh& mesh, float floor, float seamWidth)
{
    if (mesh.GetTrianglesCount() == 0)
        return;
    Mesh::Points points;
    Mesh::Triangles triangles;
    const auto add = [&](const Point& a, const Point& b, const Point& c)
    {
        constexpr float kNoArea = 1e-3f;
        const auto normal = GetFaceNormal(a, b, c);
        if (Length(normal) <= kNoArea)
            return;
        const auto first = static_cast<std::uint32_t>(points.size());
        points.insert(points.end(), {a, b, c});
        triangles.push_back({.vertexIndices = {first, first + 1, first + 2}, .normal = normal});
    };
    std::vector<Line> border;
    for (const auto& [from, to] : FindBorder(mesh))
        border.emplace_back(std::as_const(mesh).GetPoints()[from], std::as_const(mesh).GetPoints()[to]);
    if (seamWidth > 0 && !border.empty())
        border = CloseSeams(border, seamWidth,
            [&](const Line& line, const Line& other)
            {
                add(line.second, line.first, other.first);
                add(line.second, other.first, other.second);
            });
    for (const auto& [a, b] : border)
    {
        const Point belowA{a.x, a.y, floor};
        add(b, a, belowA);
        add(b, belowA, {b.x, b.y, floor});
    }
    LogLine() << "Create additional " << triangles.size() << " triangles. ";
    mesh.Merge(Mesh(points, triangles, mesh.GetUnits()));
}
} // namespace Verifier
