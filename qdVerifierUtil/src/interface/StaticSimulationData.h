#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/qdExport.h"
#include "meshes/Declarations.h"

#include <cstddef>
#include <vector>

namespace VerifierUtil
{
/// Meshes that never change during a simulation. A host that keeps them itself passes them to every save and load, and
/// they stay out of the file, which loads only with them. `GetStaticSimulationData` hands them out before saving.
class QD_API StaticSimulationData
{
public:
    using MeshPointer = misc::qdAutoPointer<cadcam::qdTMesh<float>>;

    void SetInitialMeshes(const std::vector<MeshPointer>& meshes) { m_initialMeshes = meshes; }
    void SetTargetMeshes(const std::vector<MeshPointer>& meshes) { m_targetMeshes = meshes; }

    std::size_t GetInitialMeshCount() const { return m_initialMeshes.size(); }
    const std::vector<MeshPointer>& GetInitialMeshes() const { return m_initialMeshes; }
    const std::vector<MeshPointer>& GetTargetMeshes() const { return m_targetMeshes; }

    /// Both throw when the index is out of range.
    const MeshPointer& GetInitialMesh(std::size_t index) const;
    const MeshPointer& GetTargetMesh(std::size_t index) const;

private:
    std::vector<MeshPointer> m_initialMeshes; ///< the stock was made from them
    std::vector<MeshPointer> m_targetMeshes;
};
} // namespace VerifierUtil
