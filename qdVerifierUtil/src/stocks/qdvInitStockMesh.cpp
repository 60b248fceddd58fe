/*
 * Keeps deep copies of a host's meshes, checks them and spans one box around them. Copies are made
 * on the way in and again in `CopyMeshes`, so a host never holds the meshes that the box was
 * computed from.
 */
#include "qdVerifierUtil/src/stocks/qdvInitStockMesh.h"

#include "foundation/Require.h"
#include "meshes/qdTMesh.h"

namespace VerifierUtil
{
namespace
{
std::vector<qdvInitStockMesh::MeshPointer> Copy(const std::vector<qdvInitStockMesh::MeshPointer>& meshes)
{
    std::vector<qdvInitStockMesh::MeshPointer> copies;
    for (const auto& mesh : meshes)
        copies.push_back(mesh.DeepCopy());
    return copies;
}
} // namespace

qdvInitStockMesh::qdvInitStockMesh(const std::vector<MeshPointer>& meshes) : m_meshes(Copy(meshes))
{
    misc::Require(!m_meshes.empty(), "VerifierUtil::qdvInitStockMesh::qdvInitStockMesh: "
                                     "Cannot define mesh-stock with empty list of meshes!");
    Box box;
    for (const MeshPointer& mesh : m_meshes)
    {
        // The copy is checked, not the host's mesh, so later changes there can't undo the result.
        mesh->Validate();
        box.Extend(mesh->GetBoundingBox());
    }
    SetBoundingBox(box);
}

qdvInitStockMesh::qdvInitStockMesh(const MeshPointer& mesh) : qdvInitStockMesh(std::vector{mesh}) {}

std::vector<qdvInitStockMesh::MeshPointer> qdvInitStockMesh::CopyMeshes() const
{
    return Copy(m_meshes);
}
} // namespace VerifierUtil
