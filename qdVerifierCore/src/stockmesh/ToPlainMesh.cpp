/*
 * Copies positions, triangles and units of a mesh into a plain container mesh. The points keep
 * their order and number, so the vertex indices of the triangles stay valid without any change.
 */
#include "qdVerifierCore/src/stockmesh/ToPlainMesh.h"

namespace Verifier
{
misc::qdAutoPointer<cadcam::qdContainerMesh<float>> ToPlainMesh(const qdvPointDataMesh& source)
{
    using Mesh = cadcam::qdContainerMesh<float>;
    Mesh::Points points;
    points.reserve(source.GetPoints().size());
    for (const qdvMeshPoint& point : source.GetPoints())
        points.push_back(point.position);

    Mesh::Triangles triangles;
    triangles.reserve(source.GetTrianglesCount());
    for (const auto& triangle : source.GetTriangles())
        triangles.push_back({.vertexIndices = triangle.vertexIndices, .normal = triangle.normal});
    return misc::MakeAutoPointer<Mesh>(points, triangles, source.GetUnits(), cadcam::kMeshPrecision<float>);
}
} // namespace Verifier
