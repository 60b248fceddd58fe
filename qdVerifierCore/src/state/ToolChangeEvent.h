#pragma once

#include "qdVerifierCore/src/state/SimulationEvent.h"

namespace Verifier
{
/// Tells in saved simulations where the host has set other tools. Nothing else depends on it: stocks prepare themselves
/// for a tool when it moves.
class ToolChangeEvent : public SimulationEvent
{
public:
    bool ChangesStock() const override { return false; }
    void Apply(const SimulationEventContext&) const override {}
};
} // namespace Verifier
