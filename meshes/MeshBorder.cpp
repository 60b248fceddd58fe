#include "meshes/MeshBorder.h"

#include "meshes/PointWelding.h"
#include "meshes/TriangleSides.h"
#include "meshes/qdTMesh.h"

namespace cadcam
{
namespace
{
/// Of all triangles with three different corners. The places are the numbers of the points, equal for equal ones.
template <class Triangles>
std::vector<TriangleSide> GetSides(const Triangles& triangles, const std::vector<std::uint32_t>& places)
{
    std::vector<TriangleSide> sides;
    sides.reserve(3 * triangles.size());
    for (std::uint32_t i = 0; i < triangles.size(); ++i)
    {
        const auto& corners = triangles[i].vertexIndices;
        const std::array at{places[corners[0]], places[corners[1]], places[corners[2]]};
        if (at[0] != at[1] && at[1] != at[2] && at[2] != at[0])
            AddSides(i, at, sides);
    }
    return sides;
}
} // namespace

template <class T>
std::vector<BorderSide> FindBorder(const qdTMesh<T>& mesh)
{
    mesh.ValidateIndices();
    const auto places = GroupEqualPoints<T>(mesh.GetPoints()).groupOfPoint;
    const auto& triangles = mesh.GetTriangles();
    std::vector<TriangleSide> sides = GetSides(triangles, places);
    std::vector<BorderSide> border;
    ForEachEdge(sides,
        [&](std::span<const TriangleSide> edge)
        {
            const auto getCorner = [&](std::uint32_t side, std::uint32_t corner)
            { return triangles[side / 3].vertexIndices[(side + corner) % 3]; };
            const auto getOpposite = [&](const TriangleSide& side) { return places[getCorner(side.number, 2)]; };
            const std::uint32_t first = std::ranges::min(edge, {}, &TriangleSide::number).number;
            if (std::ranges::all_of(
                    edge, [&](const TriangleSide& side) { return getOpposite(side) == getOpposite(edge[0]); }))
                border.push_back({getCorner(first, 0), getCorner(first, 1), getCorner(first, 2), first / 3});
        });
    return border;
}

bool IsClosed(const qdTMesh<float>& mesh)
{
    mesh.ValidateIndices();
    std::vector<TriangleSide> sides =
        GetSides(mesh.GetTriangles(), GroupEqualPoints<float>(mesh.GetPoints()).groupOfPoint);
    bool isClosed = true;
    ForEachEdge(sides, [&](std::span<const TriangleSide> edge) { isClosed = isClosed && edge.size() % 2 == 0; });
    return isClosed;
}

template std::vector<BorderSide> FindBorder(const qdTMesh<float>&);
template std::vector<BorderSide> FindBorder(const qdTMesh<double>&);
} // namespace cadcam
