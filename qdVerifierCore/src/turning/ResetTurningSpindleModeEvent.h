#pragma once

#include "qdVerifierCore/src/state/SimulationEvent.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier
{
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
