#include "qdVerifierUtil/src/stocks/qdvInitStockOffsettedMesh.h"

#include "foundation/qdException.h"
#include "meshes/qdTFractedMesh.h"

namespace VerifierUtil
{
qdvInitStockOffsettedMesh::qdvInitStockOffsettedMesh(const MeshPointer& mesh) : m_mesh(mesh)
{
    if (!mesh)
        misc::ThrowException("Cannot define offsetted mesh-stock with null pointer!");
    SetBoundingBox(mesh->GetBoundingBox());
}
} // namespace VerifierUtil
