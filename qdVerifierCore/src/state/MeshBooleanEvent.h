#pragma once

#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/state/SimulationEvent.h"
#include "qdVerifierCore/src/workpiece/MeshBoolean.h"

#include <utility>

namespace Verifier
{
/// What a mesh encloses was added to the stock, or taken away.
class MeshBooleanEvent : public SimulationEvent
{
public:
    using Mesh = cadcam::qdTMesh<float>;

    explicit MeshBooleanEvent(Mesh mesh = Mesh(Mesh::Units::Metric), MeshBoolean how = {})
        : m_mesh(std::move(mesh)), m_how(how)
    {
    }

    Mesh& GetMesh() { return m_mesh; }
    MeshBoolean& GetHow() { return m_how; }

    void Apply(const SimulationEventContext& context) const override
    {
        CombineWithMesh(context.workpiece, m_mesh, m_how);
    }

private:
    Mesh m_mesh; ///< the host may change its own
    MeshBoolean m_how;
};
} // namespace Verifier
