/*
 * Wraps a shared offset mesh as a stock, taking its bounding box once, when the stock is made.
 */
#include "qdVerifierUtil/src/stocks/qdvInitStockOffsettedMesh.h"

#include "foundation/Require.h"
#include "meshes/qdTFractedMesh.h"

namespace VerifierUtil
{
qdvInitStockOffsettedMesh::qdvInitStockOffsettedMesh(const MeshPointer& mesh) : m_mesh(mesh)
{
    misc::Require(mesh, "Cannot define offsetted mesh-stock with null pointer!");
    SetBoundingBox(mesh->GetBoundingBox());
}
} // namespace VerifierUtil
