/*
 * Cleans up and examines triangle surfaces whose triangles refer to their vertices by number.
 * Dropping triangles leaves vertices without use, so tidying closes the gaps and renumbers the
 * corners.
 */
#include "qdVerifierCore/src/triangulation/Surface.h"

#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/nails/FollowWall.h"

#include <cmath>

namespace Verifier::Dual
{
void Surface::DropHidden()
{
    if (std::erase_if(triangles, [](const Triangle& triangle) { return triangle.kind == kHidden; }) > 0)
        TidyUp();
}

std::vector<char> Surface::FindEvenVertices() const
{
    constexpr float kFlat = 1e-4f;
    // Vertices in upright walls, and those without triangles, stay even. `known` must have an
    // entry for each corner.
    std::vector<char> areEven(known.size(), true);
    for (const Triangle& triangle : triangles)
        for (const std::uint32_t corner : triangle.corners)
            if (const Vector& own = known[corner].normal;
                std::abs(own.z) > kUprightWall && Dot(triangle.normal - own, triangle.normal - own) > kFlat * kFlat)
                areEven[corner] = false;
    return areEven;
}

std::vector<std::uint32_t> TidyUp(
    std::vector<Vector>& vertices, std::vector<Triangle>& triangles, std::size_t firstKept)
{
    // Has to come first, or the corners of removed triangles would keep their vertices.
    std::erase_if(triangles, [](const Triangle& triangle) { return triangle.IsRemoved(); });
    std::vector<std::uint32_t> indices(vertices.size(), 0);
    // Vertices from `firstKept` on keep their 0 and so count as used. With five vertices,
    // `firstKept` = 3 and one triangle {0, 2, 3}, the result is {0, kUnused, 1, 2, 3}.
    std::fill_n(indices.begin(), firstKept, kUnused);
    for (const Triangle& triangle : triangles)
        for (const std::uint32_t corner : triangle.corners)
            indices[corner] = 0;
    std::uint32_t count = 0;
    for (std::size_t i = 0; i < indices.size(); ++i)
        if (indices[i] != kUnused)
        {
            vertices[count] = vertices[i];
            indices[i] = count++;
        }
    vertices.resize(count);
    for (Triangle& triangle : triangles)
        for (std::uint32_t& corner : triangle.corners)
            corner = indices[corner];
    return indices;
}

Surface ToSurface(const cadcam::qdTMesh<float>& mesh)
{
    Surface surface{mesh.GetPoints(), {}};
    surface.triangles.reserve(mesh.GetTrianglesCount());
    for (const auto& triangle : mesh.GetTriangles())
        surface.triangles.push_back({triangle.vertexIndices, Normalized(triangle.normal)});
    return surface;
}
} // namespace Verifier::Dual
