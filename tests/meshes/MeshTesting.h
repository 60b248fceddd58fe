/*
 * Builds small meshes with known shapes and measures meshes for the tests to compare. The builders
 * list the corners counterclockwise as seen from outside and pass them to MakeMesh, which derives
 * the normals from that order. GetVolume depends on the same order, and GetTopology looks at
 * corner indices alone: triangles that touch without sharing points count as apart. GetDepthOfCut
 * works on bare triangles and needs no mesh.
 */
#pragma once

#include "foundation/qdvDsu.h"
#include "meshes/qdTMesh.h"
#include "tests/GetError.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <ostream>
#include <utility>
#include <vector>

namespace cadcam
{
using FloatMesh = qdTMesh<float>;
using DoubleMesh = qdTMesh<double>;
using FloatPoint = qdTPoint3d<float>;
using DoublePoint = qdTPoint3d<double>;

inline constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
inline constexpr auto kInch = measures::qdMeasurable::Units::Inch;

using Corners = std::array<std::uint32_t, 3>;

// GoogleTest finds this by the namespace of its argument, so it has to stay in the namespace of
// the point.
template <class T>
void PrintTo(const qdTPoint3d<T>& point, std::ostream* out)
{
    *out << '(' << point.x << ", " << point.y << ", " << point.z << ')';
}

/// A mesh with the face normals of its triangles.
template <class T = float>
qdTMesh<T> MakeMesh(const std::vector<qdTPoint3d<T>>& points, const std::vector<Corners>& triangles)
{
    typename qdTMesh<T>::Triangles records;
    for (const Corners& corners : triangles)
        records.push_back({.vertexIndices = corners});
    qdTMesh<T> mesh(points, records, kMetric);
    mesh.UpdateAllTriangleNormals();
    return mesh;
}

/// The closed surface of a box, with its normals outside and eight points that the triangles share.
template <class T = float>
qdTMesh<T> MakeBox(const qdTPoint3d<T>& low, const qdTPoint3d<T>& high)
{
    // The bits of a point's index choose its coordinates: 1 for high x, 2 for high y, 4 for high
    // z, so point 5 is (high.x, low.y, high.z). The triangles come in pairs, for low z, high z,
    // low y, high y, low x and high x. Tests pick triangles by these numbers, so their order
    // matters.
    std::vector<qdTPoint3d<T>> points;
    for (int i = 0; i < 8; ++i)
        points.push_back({i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z});
    return MakeMesh<T>(points, {{0, 2, 3}, {0, 3, 1}, {4, 5, 7}, {4, 7, 6}, {0, 1, 5}, {0, 5, 4}, {2, 6, 7}, {2, 7, 3},
                                   {0, 4, 6}, {0, 6, 2}, {1, 3, 7}, {1, 7, 5}});
}

/// Upright, about the Z axis, with all points on the true surface.
inline qdTMesh<double> MakeCylinder(double radius, double bottom, double top, std::uint32_t sides)
{
    std::vector<DoublePoint> points;
    std::vector<Corners> triangles;
    for (std::uint32_t i = 0; i < sides; ++i)
    {
        const double angle = 2 * std::numbers::pi * i / sides;
        const DoublePoint place{radius * std::cos(angle), radius * std::sin(angle), bottom};
        points.push_back(place);
        points.push_back({place.x, place.y, top});
        // Bottom points have even indices, and the top point above each comes right after it. The
        // remainder leads the last side back to point 0.
        const std::uint32_t here = 2 * i;
        const std::uint32_t next = 2 * ((i + 1) % sides);
        triangles.push_back({here, next, next + 1});
        triangles.push_back({here, next + 1, here + 1});
        // Both flat ends are fans from their first point; sides that touch it would give triangles
        // without area. This leaves sides - 2 triangles for each end.
        if (here > 0 && next > 0)
        {
            triangles.push_back({0, next, here});
            triangles.push_back({1, here + 1, next + 1});
        }
    }
    return MakeMesh(points, triangles);
}

template <class T>
std::vector<Corners> GetCorners(const qdTMesh<T>& mesh)
{
    std::vector<Corners> corners;
    for (const auto& triangle : mesh.GetTriangles())
        corners.push_back(triangle.vertexIndices);
    return corners;
}

/// Of a closed mesh; positive when its normals are outside.
template <class T>
double GetVolume(const qdTMesh<T>& mesh)
{
    // Each triangle and the origin span a tetrahedron, and the triple product is six times its
    // signed volume. On a closed surface the parts outside cancel, so the origin may be anywhere.
    double volume = 0;
    for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i)
        volume += Dot(mesh.GetTriangleVertex(i, 0), Cross(mesh.GetTriangleVertex(i, 1), mesh.GetTriangleVertex(i, 2)));
    return volume / 6;
}

/// What makes a surface closed, and what doesn't change when it is bent.
struct Topology
{
    int badEdges = 0; ///< that don't have two triangles with opposite directions
    int pieces = 0;
    int eulerNumber = 0; ///< 2 for each piece, less 2 for each tunnel

    friend bool operator==(const Topology&, const Topology&) = default;
    friend void PrintTo(const Topology& topology, std::ostream* out)
    {
        *out << topology.badEdges << " bad edges, " << topology.pieces << " pieces, Euler number "
             << topology.eulerNumber;
    }
};

// Counts points - edges + triangles from the indices; a box gives 8 - 18 + 12 = 2. Edges are
// stored with the lower index first and their direction apart, so that sorting puts all uses of an
// edge side by side.
inline Topology GetTopology(const std::vector<Corners>& triangles)
{
    struct Edge
    {
        std::uint32_t low;
        std::uint32_t high;
        bool isUpwards;

        auto operator<=>(const Edge&) const = default;
    };
    std::vector<Edge> edges;
    for (const auto& [a, b, c] : triangles)
        for (const auto& [from, to] : {std::pair(a, b), std::pair(b, c), std::pair(c, a)})
            edges.push_back({std::min(from, to), std::max(from, to), from < to});
    std::ranges::sort(edges);

    Topology topology;
    // The largest of an empty range is undefined, hence the check; without triangles all counts
    // stay 0.
    std::vector<bool> isUsed(edges.empty() ? 0 : std::ranges::max(edges, {}, &Edge::high).high + 1);
    Verifier::qdvDsu pieces(isUsed.size());
    for (auto first = edges.begin(); first != edges.end();)
    {
        const auto [low, high, isUpwards] = *first;
        const auto end =
            std::find_if(first, edges.end(), [&](const Edge& e) { return e.low != low || e.high != high; });
        // The second record is read only once the group is known to have exactly two.
        topology.badEdges += end - first != 2 || first[0].isUpwards == first[1].isUpwards;
        --topology.eulerNumber;
        pieces.Unite(low, high);
        isUsed[low] = isUsed[high] = true;
        first = end;
    }
    // A piece is counted at the point that represents it. Indices that no triangle uses represent
    // themselves, too, and must be left out.
    for (std::uint32_t point = 0; point < isUsed.size(); ++point)
        topology.pieces += isUsed[point] && pieces.Find(point) == point;
    topology.eulerNumber += static_cast<int>(std::ranges::count(isUsed, true) + triangles.size());
    return topology;
}

/// How far the sides of two triangles that cut each other go through the other one. Past its rim they don't: there the
/// surface goes on in another way.
inline double GetDepthOfCut(const std::array<DoublePoint, 3>& first, const std::array<DoublePoint, 3>& second)
{
    // Takes the sides of each triangle in turn against the plane of the other and keeps the
    // deepest passage. Triangles that only touch give 0.
    double deepest = 0;
    for (const auto& [triangle, other] : {std::pair(first, second), std::pair(second, first)})
    {
        const DoublePoint normal = Normalized(Cross(other[1] - other[0], other[2] - other[0]));
        for (int i = 0; i < 3; ++i)
        {
            const DoublePoint& from = triangle[i];
            const DoublePoint& to = triangle[(i + 1) % 3];
            const double above = Dot(from - other[0], normal);
            const double below = -Dot(to - other[0], normal);
            // The two heights have the same sign only if the ends are on opposite sides of the
            // plane, whichever end is above. A side that ends in the plane doesn't cut.
            if (above * below <= 0)
                continue;
            const DoublePoint crossing = from + (to - from) * (above / (above + below));
            double depth = std::min(std::abs(above), std::abs(below));
            for (int k = 0; k < 3; ++k)
            {
                const DoublePoint inwards = Cross(normal, Normalized(other[(k + 1) % 3] - other[k]));
                // The distance of the crossing from this edge, negative when it is outside. Such a
                // crossing makes the depth negative and can't raise the result.
                const double inside = Dot(inwards, crossing - other[k]);
                // The height that the side has reached where it passes over the rim, or its full
                // height if it ends before. With height 4, a crossing 1 inside and an end 2
                // further outwards, it is 4 * 1 / 2 = 2.
                const auto getHeightAtRim = [&](const DoublePoint& end, double height)
                { return std::abs(height) * inside / std::max(Dot(inwards, crossing - end), inside); };
                depth = std::min({depth, inside, getHeightAtRim(from, above), getHeightAtRim(to, below)});
            }
            deepest = std::max(deepest, depth);
        }
    }
    return deepest;
}
} // namespace cadcam
