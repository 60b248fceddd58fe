#pragma once

#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"

#include <cstdint>

namespace Verifier
{
class qdvSimulationList;
class qdvWorkpiece;

/// Where an event happens: between two moves, on one slice of the stock.
struct SimulationEventContext
{
    std::uint64_t moveIndex; ///< of the move that follows
    const qdvSimulationList& simulationList;
    qdvWorkpiece& workpiece;
    qdvFieldInterleaving slice;
    bool isPart; ///< of a stock: that loses its chunks when it is done, as the whole one has lost them
};

/// What the host changed between two moves. It happens again whenever the moves are simulated again.
class SimulationEvent
{
public:
    virtual ~SimulationEvent() = default;

    /// Whether each of the threads that cut together applies it to its slice. Otherwise one thread applies it for all.
    virtual bool IsAppliedByEachThread() const { return false; }
    virtual void Apply(const SimulationEventContext& context) const = 0;
};
} // namespace Verifier
