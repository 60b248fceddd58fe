#pragma once

#include "qdVerifierCore/src/state/SimulationEvent.h"

namespace Verifier
{
/// The stock prepares itself for the tool of the next move.
class ToolChangeEvent : public SimulationEvent
{
public:
    bool IsAppliedByEachThread() const override { return true; }
    void Apply(const SimulationEventContext& context) const override;
};
} // namespace Verifier
