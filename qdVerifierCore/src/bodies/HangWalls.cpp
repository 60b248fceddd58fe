/*
 * Collects the border sides of a mesh, builds up to two wall triangles under each, and merges them
 * all into the mesh.
 */
#include "qdVerifierCore/src/bodies/HangWalls.h"

#include "meshes/MeshBorder.h"
#include "meshes/qdTMesh.h"

#include <utility>

namespace Verifier
{
std::size_t HangWalls(cadcam::qdTMesh<float>& mesh, float floor)
{
    using Mesh = cadcam::qdContainerMesh<float>;
    using Point = cadcam::qdTPoint3d<float>;
    Mesh::Points points;
    Mesh::Triangles triangles;
    const auto add = [&](const Point& a, const Point& b, const Point& c)
    {
        const auto normal = GetFaceNormal(a, b, c);
        // If a border point already lies at the floor, it equals the point below it, and one of
        // the two triangles has no area.
        if (!(Length(normal) > 0))
            return;
        const auto first = static_cast<std::uint32_t>(points.size());
        points.insert(points.end(), {a, b, c});
        triangles.push_back({.vertexIndices = {first, first + 1, first + 2}, .normal = normal});
    };
    for (const cadcam::BorderSide& side : FindBorder(mesh))
    {
        const Point& a = std::as_const(mesh).GetPoints()[side.from];
        const Point& b = std::as_const(mesh).GetPoints()[side.to];
        const Point belowA{a.x, a.y, floor};
        // Runs from b to a, against the border side, because neighbours with matching orientation
        // pass a common side in opposite directions.
        add(b, a, belowA);
        add(b, belowA, {b.x, b.y, floor});
    }
    // Must wait until the loop ends, because a and b refer to points inside the mesh.
    mesh.Merge(Mesh(points, triangles, mesh.GetUnits(), mesh.GetPrecision()));
    return triangles.size();
}
} // namespace Verifier
