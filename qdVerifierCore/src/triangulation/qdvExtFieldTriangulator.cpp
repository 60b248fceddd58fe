#include "qdVerifierCore/src/triangulation/qdvExtFieldTriangulator.h"

#include <algorithm>

namespace Verifier
{
void qdvExtFieldTriangulator::Triangulate(const TriangleHandler& handler) const
{
    constexpr std::size_t kTrianglesAtOnce = 4096;
    const std::vector<Point>& vertices = m_surface.GetVertices();
    const std::span all(m_surface.GetTriangles());
    std::vector<Triangle> triangles;
    for (std::size_t first = 0; first < all.size(); first += kTrianglesAtOnce)
    {
        triangles.clear();
        for (const auto& [a, b, c] : all.subspan(first, std::min(kTrianglesAtOnce, all.size() - first)))
            triangles.push_back({vertices[a], vertices[b], vertices[c]});
        handler(triangles);
    }
}

qdvTriangulator::MeshPointer qdvExtFieldTriangulator::CreateMesh() const
{
    using Mesh = cadcam::qdTMesh<float>;
    Mesh::Triangles triangles;
    triangles.reserve(m_surface.GetTriangles().size());
    for (const auto& corners : m_surface.GetTriangles())
        triangles.push_back({.vertexIndices = corners});
    auto mesh = misc::MakeAutoPointer<Mesh>(misc::MakeAutoPointer<Mesh::Points>(m_surface.GetVertices()),
        misc::MakeAutoPointer<Mesh::Triangles>(std::move(triangles)), measures::qdMeasurable::Units::Metric);
    mesh->UpdateAllTriangleNormals();
    return mesh;
}
} // namespace Verifier
