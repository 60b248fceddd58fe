#pragma once

#include <cstdint>

namespace Verifier
{
class qdvSimulationList;
class qdvWorkpiece;

/// Where an event happens: between two moves.
struct SimulationEventContext
{
    std::uint64_t moveIndex; ///< of the move that follows
    const qdvSimulationList& simulationList;
    qdvWorkpiece& workpiece;
    bool isPart; ///< of a stock: that loses its chunks when it is done, as the whole one has lost them
};

/// What the host changed between two moves. It happens again whenever the moves are simulated again.
class SimulationEvent
{
public:
    virtual ~SimulationEvent() = default;

    /// Whether the stock or how it is cut changes, so that all threads have to wait for it.
    virtual bool ChangesStock() const { return true; }
    virtual void Apply(const SimulationEventContext& context) const = 0;

    /// Whether it can happen to a part of the stock alone, so that this looks like the whole one.
    virtual bool CanChangeParts() const { return true; }
};
} // namespace Verifier
