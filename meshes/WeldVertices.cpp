/*
 * Groups the points by their places on a grid, then rebuilds both lists of the mesh by walking
 * through the triangles and numbering each group when it is first met. The grid only decides which
 * points belong together.
 */
#include "meshes/WeldVertices.h"

#include "foundation/ParallelFor.h"
#include "meshes/PointWelding.h"
#include "qdverifiermath/TVector3.h"

#include <utility>

namespace cadcam
{
namespace
{
using Points = qdTMesh<float>::Points;

Points GetGridPlaces(Points points, float step)
{
    if (step == 0)
        return points;
    misc::ParallelForMany(points.size(),
        [&](std::size_t i)
        {
            for (float* coordinate : {&points[i].x, &points[i].y, &points[i].z})
                *coordinate = Verifier::math::RoundToMultiple(*coordinate, step);
        });
    return points;
}
} // namespace

void WeldVertices(qdTMesh<float>& mesh, float step)
{
    // Must come first, as the indices are used below without a check.
    mesh.ValidateIndices();
    constexpr std::uint32_t kUnused = 0xffffffff;
    const Points& points = std::as_const(mesh).GetPoints();
    const EqualPoints<float> places = GroupEqualPoints<float>(GetGridPlaces(points, step));
    std::vector<std::uint32_t> newIndices(places.groups.size(), kUnused);

    // Other meshes may hold the old lists.
    auto welded = misc::MakeAutoPointer<Points>();
    auto triangles = misc::MakeAutoPointer<qdTMesh<float>::Triangles>(std::as_const(mesh).GetTriangles());
    for (auto& triangle : *triangles)
        for (std::uint32_t& vertex : triangle.vertexIndices)
        {
            std::uint32_t& newIndex = newIndices[places.groupOfPoint[vertex]];
            if (newIndex == kUnused)
            {
                // The next free place in the new list. If points 4 and 7 share a group, a first
                // triangle 4, 2, 7 becomes 0, 1, 0.
                newIndex = static_cast<std::uint32_t>(welded->size());
                welded->push_back(points[vertex]);
            }
            vertex = newIndex;
        }
    mesh.SetData(welded, triangles);
}
} // namespace cadcam
