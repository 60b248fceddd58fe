#pragma once

#include "geometry2d/qd2dContour.h"
#include "qdVerifierCore/src/nails/qdvMoveConstantVertexData.h"
#include "qdVerifierCore/src/state/SimulationEvent.h"
#include "qdVerifierCore/src/turning/IntersectRevolved.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

namespace Verifier
{
/// The stock was intersected with a turned profile.
class BooleanIntersectRevolvedEvent : public SimulationEvent
{
public:
    struct Solid
    {
        cadcam::qd2dContour<float> profile;
        VerifierUtil::TurningRotaryAxis axis = VerifierUtil::X_AXIS;
        qdvMoveConstantVertexData stamp; ///< of the new surface
    };

    BooleanIntersectRevolvedEvent() = default; ///< for loading
    explicit BooleanIntersectRevolvedEvent(const Solid& solid) : m_solid(solid) {}

    Solid& GetSolid() { return m_solid; }

    void Apply(const SimulationEventContext& context) const override
    {
        IntersectRevolved(context.workpiece, m_solid.profile, m_solid.axis, m_solid.stamp);
    }

private:
    Solid m_solid;
};
} // namespace Verifier
