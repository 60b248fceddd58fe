#pragma once

#include "geometry2d/qd2dContour.h"
#include "qdVerifierCore/src/nails/qdvMoveConstantVertexData.h"
#include "qdVerifierCore/src/state/SimulationEvent.h"
#include "qdVerifierCore/src/turning/IntersectRevolved.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

namespace Verifier
{
struct TurnedSolid
{
    cadcam::qd2dContour<float> profile;
    VerifierUtil::TurningRotaryAxis axis = VerifierUtil::X_AXIS;
    qdvMoveConstantVertexData stamp; ///< data for the new surface
};

/// The stock was intersected with the solid of a revolved profile.
class BooleanIntersectRevolvedEvent : public EventWith<TurnedSolid>
{
public:
    using EventWith::EventWith;

    void Apply(const SimulationEventContext& context) const override
    {
        IntersectRevolved(context.workpiece, value.profile, value.axis, value.stamp);
    }
};
} // namespace Verifier
