#include "qdVerifierUtil/src/interface/StaticSimulationData.h"

#include "foundation/qdException.h"

namespace VerifierUtil
{
const StaticSimulationData::MeshPointer& StaticSimulationData::GetInitialMesh(std::size_t index) const
{
    if (index >= m_initialMeshes.size())
        misc::ThrowException("VerifierUtil::StaticSimulationData::GetInitialMesh: "
                             "StaticSimulationData::GetInitialMesh: index out of range");
    return m_initialMeshes[index];
}

const StaticSimulationData::MeshPointer& StaticSimulationData::GetTargetMesh(std::size_t index) const
{
    if (index >= m_targetMeshes.size())
        misc::ThrowException("VerifierUtil::StaticSimulationData::GetTargetMesh: "
                             "StaticSimulationData::GetTargetMesh: index out of range");
    return m_targetMeshes[index];
}
} // namespace VerifierUtil
