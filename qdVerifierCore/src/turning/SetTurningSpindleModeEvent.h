#pragma once

#include "qdVerifierCore/src/state/SimulationEvent.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

namespace Verifier
{
/// The host decided whether the stock turns.
class SetTurningSpindleModeEvent : public SimulationEvent
{
public:
    using Mode = VerifierUtil::TurningSpindleMode;

    explicit SetTurningSpindleModeEvent(Mode mode = VerifierUtil::TURNING_SPINDLE_AUTO_SELECT) : m_mode(mode) {}

    Mode& GetMode() { return m_mode; }

    void Apply(const SimulationEventContext& context) const override;

private:
    Mode m_mode;
};
} // namespace Verifier
