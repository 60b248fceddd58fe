#pragma once

#include "meshes/Declarations.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockGeometry.h"

#include <vector>

namespace VerifierUtil
{
/// What closed triangle meshes enclose. It has copies of them, as hosts may go on changing theirs. A mesh that names
/// points which it doesn't have, or has points that are infinite or no numbers, is refused.
class qdvInitStockMesh : public qdvInitStockKind<qdvInitStockMesh>
{
public:
    using MeshPointer = misc::qdAutoPointer<cadcam::qdTMesh<float>>;

    explicit qdvInitStockMesh(const std::vector<MeshPointer>& meshes);
    explicit qdvInitStockMesh(const MeshPointer& mesh);

    const std::vector<MeshPointer>& GetMeshes() const { return m_meshes; } ///< at least one, none of them for hosts
    std::vector<MeshPointer> CopyMeshes() const;

private:
    std::vector<MeshPointer> m_meshes;
};
} // namespace VerifierUtil
