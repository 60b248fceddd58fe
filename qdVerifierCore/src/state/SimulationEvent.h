#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <cstdint>
#include <utility>

namespace Verifier
{
/// The simulation in which an event happens.
struct SimulationEventContext
{
    std::uint64_t moveIndex; ///< the event happens before this move
    const qdvSimulationList& simulationList;
    qdvWorkpiece& workpiece;
    /// Whether `workpiece` is only a part of the stock. Events don't delete chunks from parts: these lose them at the
    /// end.
    bool isPart;
};

/// A change that the host made between two moves. It is repeated whenever the moves are simulated again.
class SimulationEvent
{
public:
    virtual ~SimulationEvent() = default;

    /// Whether the event changes the stock or how it is cut. Then no thread may simulate later moves before it.
    virtual bool ChangesStock() const { return true; }
    virtual bool ChangesMaterial() const { return ChangesStock(); } ///< without a cut
    using Box = geom::TAlignedBox3<float>;
    virtual Box GetAddedSpace() const { return {}; } ///< around all material that may come; not valid if none does
    virtual void Apply(const SimulationEventContext& context) const = 0;

    /// Whether the event can be repeated on a part of the stock, with the same result as on the whole stock.
    virtual bool CanChangeParts() const { return true; }

protected:
    static constexpr Box kEverywhere{{-Box::kFar, -Box::kFar, -Box::kFar}, {Box::kFar, Box::kFar, Box::kFar}};
};

/// An event whose parameters are stored in one value.
template <class Value>
class EventWith : public SimulationEvent
{
public:
    explicit EventWith(Value value = {}) : value(std::move(value)) {}

    Value value;
};

/// The host has set other tools. This is only recorded for saved simulations, and has no effect on the stock.
class ToolChangeEvent : public SimulationEvent
{
public:
    bool ChangesStock() const override { return false; }
    void Apply(const SimulationEventContext&) const override {}
};

/// No cut is delayed any longer, though no move of the list tells that the tool has left: the host has ended the
/// simulation, or the tool went on beside the stock. Whoever repeats it does these cuts before, as before all changes.
class CutsFinishedEvent : public SimulationEvent
{
public:
    explicit CutsFinishedEvent(float untoldVolume) : untoldVolume(untoldVolume) {}
    void Apply(const SimulationEventContext&) const override {}

    const float untoldVolume; ///< that the next report of removed volumes will include
};

/// The stock was changed by something that the simulation doesn't contain. A stock that is simulated again lacks this
/// change.
class UnrepeatedEvent : public SimulationEvent
{
public:
    Box GetAddedSpace() const override { return kEverywhere; }
    void Apply(const SimulationEventContext&) const override {}
    bool CanChangeParts() const override { return false; }
};

/// The stock has cuts whose moves aren't in the simulation, so it can't be simulated again.
class UnknownMovesEvent : public UnrepeatedEvent
{
};
} // namespace Verifier
