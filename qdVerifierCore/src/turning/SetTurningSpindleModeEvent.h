/*
 * Carries a spindle mode to the workpiece's spindle state. Without an argument it is automatic
 * selection, and the reference from `GetMode` allows changing it until `Apply` reads it.
 */
#pragma once

#include "qdVerifierCore/src/state/SimulationEvent.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier
{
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
} // namespace Verifier
