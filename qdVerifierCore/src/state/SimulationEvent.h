#pragma once

#include "qdVerifierCore/src/names/Declarations.h"

#include <cstdint>
#include <utility>

namespace Verifier
{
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

/// One that a value tells all about.
template <class Value>
class EventWith : public SimulationEvent
{
public:
    explicit EventWith(Value value = {}) : value(std::move(value)) {}

    Value value;
};

/// Tells in saved simulations where the host has set other tools. Nothing else depends on it: stocks prepare themselves
/// for a tool when it moves.
class ToolChangeEvent : public SimulationEvent
{
public:
    bool ChangesStock() const override { return false; }
    void Apply(const SimulationEventContext&) const override {}
};

/// The stock was changed by what doesn't belong to its simulation: it is without that when it is simulated again.
class UnrepeatedEvent : public SimulationEvent
{
public:
    void Apply(const SimulationEventContext&) const override {}
    bool CanChangeParts() const override { return false; }
};

/// The stock came from elsewhere: it can't be simulated again, as its moves aren't there.
class UnknownMovesEvent : public UnrepeatedEvent
{
};
} // namespace Verifier
