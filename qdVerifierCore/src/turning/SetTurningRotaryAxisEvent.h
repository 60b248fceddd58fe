/*
 * Carries a turning axis to the workpiece's spindle state. The axis is X unless the constructor
 * gets another, and `GetAxis` lets callers replace it before `Apply` reads it.
 */
#pragma once

#include "qdVerifierCore/src/state/SimulationEvent.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier
{
/// The stock turns about another of its axes.
class SetTurningRotaryAxisEvent : public SimulationEvent
{
public:
    using Axis = VerifierUtil::TurningRotaryAxis;

    explicit SetTurningRotaryAxisEvent(Axis axis = VerifierUtil::X_AXIS) : m_axis(axis) {}

    Axis& GetAxis() { return m_axis; }

    void Apply(const SimulationEventContext& context) const override
    {
        // Runs while the old axis is still set.
        context.workpiece.FlushChanges();
        context.workpiece.GetSpindleState().SetTurningAxis(m_axis, context.workpiece);
    }

private:
    Axis m_axis;
};
} // namespace Verifier
