/*
 * Builds a stock from a list of meshes and gives it one bounding box around them all.
 */
#include "qdVerifierUtil/src/qdvInitStockMesh.h"

#include "foundation/qdException.h"
#include "meshes/qdTMesh.h"

namespace VerifierUtil
{
qdvInitStockMesh::qdvInitStockMesh(std::vector<MeshPointer> meshes) : m_meshes(std::move(meshes))
{
    if (m_meshes.empty())
        misc::ThrowException("VerifierUtil::qdvInitStockMesh::qdvInitStockMesh: "
                             "Cannot define mesh-stock with empty list of meshes!");
    Box box;
    for (const MeshPointer& mesh : m_meshes)
    {
        // Validation comes before the mesh's box is used, so a refused mesh never shapes the
        // stock's box.
        mesh->Validate();
        box.Extend(mesh->GetBoundingBox());
    }
    SetBoundingBox(box);
}

qdvInitStockMesh::qdvInitStockMesh(const MeshPointer& mesh) : qdvInitStockMesh(std::vector{mesh}) {}
} // namespace VerifierUtil
