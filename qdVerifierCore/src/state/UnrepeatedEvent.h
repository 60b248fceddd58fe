#pragma once

#include "qdVerifierCore/src/state/SimulationEvent.h"

namespace Verifier
{
/// The stock was changed by what doesn't belong to its simulation: it is without that when it is simulated again.
class UnrepeatedEvent : public SimulationEvent
{
public:
    /// Whether a part of the stock can follow when it is simulated again, to look like the whole one.
    virtual bool IsRepeatedOnParts() const { return false; }

    void Apply(const SimulationEventContext&) const override {}
};
} // namespace Verifier
