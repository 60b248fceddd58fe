#pragma once

#include "meshes/FractedDeclaration.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockGeometry.h"

namespace VerifierUtil
{
/// Triangles that are grown by offsets of their own. They are shared, not copied.
class qdvInitStockOffsettedMesh : public qdvInitStockKind<qdvInitStockOffsettedMesh>
{
public:
    using MeshPointer = misc::qdAutoPointer<cadcam::qdTFractedMesh<float>>;

    explicit qdvInitStockOffsettedMesh(const MeshPointer& mesh);

    const cadcam::qdTFractedMesh<float>& GetMesh() const { return *m_mesh; }
    const MeshPointer& GetMeshPointer() const { return m_mesh; }

private:
    MeshPointer m_mesh;
};
} // namespace VerifierUtil
