/*
 * Lists a mesh's triangles by corner positions instead of indices, in mesh order, so that element
 * i is triangle i; all carry the same owner.
 */
#pragma once

#include "meshes/TriangleTree.h"
#include "meshes/qdTMesh.h"

namespace cadcam
{
inline std::vector<TriangleTree::Triangle> GetTriangles(const qdTMesh<float>& mesh, std::int32_t owner = 0)
{
    std::vector<TriangleTree::Triangle> triangles(mesh.GetTrianglesCount());
    for (std::size_t i = 0; i < triangles.size(); ++i)
        triangles[i] = {
            {mesh.GetTriangleVertex(i, 0), mesh.GetTriangleVertex(i, 1), mesh.GetTriangleVertex(i, 2)}, owner};
    return triangles;
}
} // namespace cadcam
