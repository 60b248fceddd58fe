#pragma once

#include "qdVerifierCore/src/state/SimulationEvent.h"

namespace Verifier
{
/// Whether the last move turned no longer counts.
class ResetTurningSpindleModeEvent : public SimulationEvent
{
public:
    void Apply(const SimulationEventContext& context) const override;
};
} // namespace Verifier
