#pragma once

#include "qdVerifierCore/src/state/SimulationEvent.h"

namespace Verifier
{
/// The stock was changed by what doesn't belong to its simulation: it is without that when it is simulated again.
class UnrepeatedEvent : public SimulationEvent
{
public:
    void Apply(const SimulationEventContext&) const override {}
    bool CanChangeParts() const override { return false; }
};
} // namespace Verifier
