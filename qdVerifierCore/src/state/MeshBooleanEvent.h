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

    Box GetAddedSpace() const override
    {
        if (value.how != MeshBoolean::Unite)
            return {};
        const auto box = value.mesh.GetBoundingBox();
        Box space{box.GetMinimum(), box.GetMaximum()};
        space.min.z = -Box::kFar; // height fields are also filled below the mesh
        return space;
    }
    void Apply(const SimulationEventContext& context) const override
    {
        CombineWithMesh(context.workpiece, value.mesh, value.how);
    }
};
} // namespace Verifier
