#pragma once

#include "qdVerifierCore/src/state/SimulationEvent.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier
{
/// The stock turns about another of its axes.
class SetTurningRotaryAxisEvent : public EventWith<VerifierUtil::TurningRotaryAxis>
{
public:
    using EventWith::EventWith;

    void Apply(const SimulationEventContext& context) const override
    {
        context.workpiece.GetSpindleState().SetTurningAxis(value, context.workpiece);
    }
};

/// The host decided whether the stock turns.
class SetTurningSpindleModeEvent : public EventWith<VerifierUtil::TurningSpindleMode>
{
public:
    using EventWith::EventWith;

    void Apply(const SimulationEventContext& context) const override
    {
        context.workpiece.GetSpindleState().SetMode(value);
    }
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
