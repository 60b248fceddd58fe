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
        context.workpiece.FlushChanges();
        context.workpiece.GetSpindleState().SetTurningAxis(m_axis, context.workpiece);
    }

private:
    Axis m_axis;
};

/// The host decided whether the stock turns.
class SetTurningSpindleModeEvent : public SimulationEvent
{
public:
    using Mode = VerifierUtil::TurningSpindleMode;

    explicit SetTurningSpindleModeEvent(Mode mode = VerifierUtil::TURNING_SPINDLE_AUTO_SELECT) : m_mode(mode) {}

    Mode& GetMode() { return m_mode; }

    void Apply(const SimulationEventContext& context) const override
    {
        context.workpiece.GetSpindleState().SetMode(m_mode);
    }

private:
    Mode m_mode;
};

/// Whether the last move turned no longer counts.
class ResetTurningSpindleModeEvent : public SimulationEvent
{
public:
    void Apply(const SimulationEventContext& context) const override
    {
        context.workpiece.GetSpindleState().ResetLastChangeWasTurning();
    }
};
} // namespace Verifier
