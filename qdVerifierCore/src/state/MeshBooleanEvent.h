#pragma once

#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/state/SimulationEvent.h"
#include "qdVerifierCore/src/workpiece/MeshBoolean.h"

namespace Verifier
{
struct CombinedMesh
{
    cadcam::qdTMesh<float> mesh{cadcam::qdTMesh<float>::Units::Metric}; ///< a copy, as the host may change its mesh
    MeshBoolean how{};
};

/// A mesh was added to the stock, or cut out of it.
class MeshBooleanEvent : public EventWith<CombinedMesh>
{
public:
    using EventWith::EventWith;

    bool MayAddMaterial() const override { return value.how == MeshBoolean::Unite; }
    void Apply(const SimulationEventContext& context) const override
    {
        CombineWithMesh(context.workpiece, value.mesh, value.how);
    }
};
} // namespace Verifier
