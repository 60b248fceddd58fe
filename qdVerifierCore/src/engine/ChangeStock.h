#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <functional>

namespace Verifier
{
class CurrentSimulation;

/// Changes the stock without a tool. The event repeats that when the moves are simulated again. `change` tells whether
/// it has changed anything: if not, or if it throws, the event goes.
bool ChangeStock(CurrentSimulation& simulation, const misc::qdAutoPointer<SimulationEvent>& event,
    const std::function<bool()>& change);
} // namespace Verifier
