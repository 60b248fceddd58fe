/*
 * Tells where a mesh is open, in two ways. `FindBorder` gathers the sides of all triangles by edge
 * and reports the edges that lead to a single third corner, while `IsClosed` only folds the edges
 * into one number and needs no list. Both go by position, so duplicated points don't open a seam.
 */
#include "meshes/MeshBorder.h"

#include "meshes/PointWelding.h"
#include "meshes/TriangleSides.h"
#include "meshes/qdTMesh.h"

namespace cadcam
{
namespace
{
/// Changes about half of the bits with any bit of the number.
std::uint64_t Mix(std::uint64_t number)
{
    number = (number ^ number >> 30) * 0xbf58476d1ce4e5b9;
    number = (number ^ number >> 27) * 0x94d049bb133111eb;
    return number ^ number >> 31;
}
} // namespace

template <class T>
std::vector<BorderSide> FindBorder(const qdTMesh<T>& mesh)
{
    mesh.ValidateIndices();
    const auto places = GroupEqualPoints<T>(mesh.GetPoints()).groupOfPoint;
    const auto& triangles = mesh.GetTriangles();
    std::vector<TriangleSide> sides;
    sides.reserve(3 * triangles.size());
    for (std::uint32_t i = 0; i < triangles.size(); ++i)
    {
        const auto& corners = triangles[i].vertexIndices;
        const std::array at{places[corners[0]], places[corners[1]], places[corners[2]]};
        // A triangle with two corners in one place has no area, and its sides would pose as
        // neighbours of real ones.
        if (at[0] != at[1] && at[1] != at[2] && at[2] != at[0])
            AddSides(i, at, sides);
    }

    std::vector<BorderSide> border;
    ForEachEdge(sides,
        [&](std::span<const TriangleSide> edge)
        {
            const auto getCorner = [&](std::uint32_t side, std::uint32_t corner)
            { return triangles[side / 3].vertexIndices[(side + corner) % 3]; };
            const auto getOpposite = [&](const TriangleSide& side) { return places[getCorner(side.number, 2)]; };
            // Side 7 is side 1 of triangle 2, and its opposite corner is (7 + 2) % 3 = 0. The
            // lowest number makes the result independent of the order within the edge.
            const std::uint32_t first = std::ranges::min(edge, {}, &TriangleSide::number).number;
            if (std::ranges::all_of(
                    edge, [&](const TriangleSide& side) { return getOpposite(side) == getOpposite(edge[0]); }))
                border.push_back({getCorner(first, 0), getCorner(first, 1), getCorner(first, 2), first / 3});
        });
    return border;
}

/// Each edge has a random number, and those that come an even number of times cancel each other. That others do so as
/// well is as likely as to guess 64 bits.
bool IsClosed(const qdTMesh<float>& mesh)
{
    mesh.ValidateIndices();
    const auto& points = mesh.GetPoints();
    // Adding the mixed ends gives an edge the same number in both directions. A triangle collapsed
    // to a, a, b cancels itself: a-a is skipped, and a-b meets b-a.
    std::uint64_t left = 0;
    for (const auto& triangle : mesh.GetTriangles())
        for (int i = 0; i < 3; ++i)
        {
            const auto& from = points[triangle.vertexIndices[i]];
            const auto& to = points[triangle.vertexIndices[(i + 1) % 3]];
            if (from != to)
                left ^= Mix(Mix(GetHash(from)) + Mix(GetHash(to)));
        }
    return left == 0;
}

template std::vector<BorderSide> FindBorder(const qdTMesh<float>&);
template std::vector<BorderSide> FindBorder(const qdTMesh<double>&);
} // namespace cadcam
