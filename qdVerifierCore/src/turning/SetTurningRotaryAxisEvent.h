#pragma once

#include "qdVerifierCore/src/state/SimulationEvent.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

namespace Verifier
{
/// The stock turns about another of its axes.
class SetTurningRotaryAxisEvent : public SimulationEvent
{
public:
    using Axis = VerifierUtil::TurningRotaryAxis;

    explicit SetTurningRotaryAxisEvent(Axis axis = VerifierUtil::X_AXIS) : m_axis(axis) {}

    Axis& GetAxis() { return m_axis; }

    void Apply(const SimulationEventContext& context) const override;

private:
    Axis m_axis;
};
} // namespace Verifier
