/*
 * Hands out the triangles of a finished surface, either in batches with the places of their
 * corners filled in, or as one indexed mesh. Neither passes on the normals that the surface keeps.
 */
#include "qdVerifierCore/src/triangulation/qdvExtFieldTriangulator.h"

#include <algorithm>

namespace Verifier
{
void qdvExtFieldTriangulator::Triangulate(const TriangleHandler& handler) const
{
    constexpr std::size_t kTrianglesAtOnce = 4096;
    const auto& vertices = m_surface.vertices;
    const std::span all(m_surface.triangles);
    std::vector<Triangle> triangles;
    for (std::size_t first = 0; first < all.size(); first += kTrianglesAtOnce)
    {
        // One vector is refilled for all batches. 10000 triangles come as 4096, 4096 and 1808;
        // without triangles the handler isn't called.
        triangles.clear();
        for (const auto& [corners, normal, kind] : all.subspan(first, std::min(kTrianglesAtOnce, all.size() - first)))
            triangles.push_back({{vertices[corners[0]], vertices[corners[1]], vertices[corners[2]]}, kind});
        handler(triangles);
    }
}

qdvTriangulator::MeshPointer qdvExtFieldTriangulator::CreateMesh() const
{
    using Mesh = cadcam::qdTMesh<float>;
    Mesh::Triangles triangles;
    triangles.reserve(m_surface.triangles.size());
    for (const auto& [corners, normal, kind] : m_surface.triangles)
        triangles.push_back({.vertexIndices = corners});
    auto mesh = misc::MakeAutoPointer<Mesh>(misc::MakeAutoPointer<Mesh::Points>(m_surface.vertices),
        misc::MakeAutoPointer<Mesh::Triangles>(std::move(triangles)), measures::qdMeasurable::Units::Metric);
    // The triangles were added with their indices alone, so their normals must be found before the
    // mesh is returned.
    mesh->UpdateAllTriangleNormals();
    return mesh;
}
} // namespace Verifier
