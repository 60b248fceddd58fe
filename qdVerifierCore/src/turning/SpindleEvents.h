#pragma once

#include "qdVerifierCore/src/state/SimulationEvent.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier
{
/// The host has chosen another turning axis of the stock.
class SetTurningRotaryAxisEvent : public EventWith<VerifierUtil::TurningRotaryAxis>
{
public:
    using EventWith::EventWith;

    bool ChangesMaterial() const override { return false; }
    void Apply(const SimulationEventContext& context) const override
    {
        context.workpiece.GetSpindleState().SetTurningAxis(value, context.workpiece);
    }
};

/// The host has decided whether the stock turns.
class SetTurningSpindleModeEvent : public EventWith<VerifierUtil::TurningSpindleMode>
{
public:
    using EventWith::EventWith;

    bool ChangesMaterial() const override { return false; }
    void Apply(const SimulationEventContext& context) const override
    {
        context.workpiece.GetSpindleState().SetMode(value);
    }
};

/// From now on it doesn't matter whether the last move was a turning one.
class ResetTurningSpindleModeEvent : public SimulationEvent
{
public:
    bool ChangesMaterial() const override { return false; }
    void Apply(const SimulationEventContext& context) const override
    {
        context.workpiece.GetSpindleState().ResetLastChangeWasTurning();
    }
};

/// So the stock turned when a restore point was made. Files don't tell it otherwise, and the moves don't know all that
/// it depends on, like whether the stock was round when the host ended a simulation.
class SpindleStateEvent : public EventWith<qdvTurningSpindleState>
{
public:
    using EventWith::EventWith;

    bool ChangesStock() const override { return false; }
    void Apply(const SimulationEventContext&) const override {}
};
} // namespace Verifier
