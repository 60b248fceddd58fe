/*
 * Closes a mesh downwards by dropping vertical walls from its open edges to a given height. The
 * sides of its triangles are sorted by place, so that shared ones lie next to each other and a
 * side without a partner is open. The walls are gathered apart from the mesh and merged into it at
 * the end.
 */
#include "qdVerifierCore/src/stockmesh/HangWalls.h"

#include "meshes/PointWelding.h"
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
            // Neighbours run along their shared edge in opposite directions, so the smaller group
            // goes first: 4 to 7 and 7 to 4 both get the key (4, 7). The points keep their
            // direction for the walls.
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
} // namespace

void HangWalls(Mesh& mesh, float floor)
{
    if (mesh.GetTrianglesCount() == 0)
        return;
    Mesh::Points points;
    Mesh::Triangles triangles;
    const auto add = [&](const Point& a, const Point& b, const Point& c)
    {
        constexpr float kNoArea = 1e-3f;
        const auto normal = GetFaceNormal(a, b, c);
        // Drops triangles whose corners fall together or lie in line, as under a vertical edge or
        // where a point is already at the floor.
        if (Length(normal) <= kNoArea)
            return;
        const auto first = static_cast<std::uint32_t>(points.size());
        points.insert(points.end(), {a, b, c});
        triangles.push_back({.vertexIndices = {first, first + 1, first + 2}, .normal = normal});
    };
    for (const auto& [from, to] : FindBorder(mesh))
    {
        const Point a = std::as_const(mesh).GetPoints()[from];
        const Point b = std::as_const(mesh).GetPoints()[to];
        const Point belowA{a.x, a.y, floor};
        // The wall runs from b to a, against the triangle above it, so that both have the same
        // side outside.
        add(b, a, belowA);
        add(b, belowA, {b.x, b.y, floor});
    }
    LogLine() << "Create additional " << triangles.size() << " triangles. ";
    mesh.Merge(Mesh(points, triangles, mesh.GetUnits()));
}
} // namespace Verifier
