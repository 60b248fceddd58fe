#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/history/qdvRestorableList.h"
#include "qdVerifierCore/src/state/SimulationEvent.h"

#include <limits>

namespace Verifier
{
/// An event, and the move before which it happens.
struct IndexedReplayEvent
{
    std::uint64_t moveIndex;
    misc::qdAutoPointer<SimulationEvent> event;
};

/// What happened between the moves, in the order of the moves. Threads that simulate may read it together.
class qdvEventList : public qdvRestorableList<IndexedReplayEvent>
{
public:
    static constexpr std::uint64_t kNoEvent = std::numeric_limits<std::uint64_t>::max();

    qdvEventList();

    /// Behind the events of that move and of earlier ones.
    void AddEvent(const misc::qdAutoPointer<SimulationEvent>& event, std::uint64_t moveIndex);

    /// The first move at or after the given one that has events, or `kNoEvent`.
    std::uint64_t GetNextEventIndex(std::uint64_t moveIndex) const;

    /// The same for events that change the stock.
    std::uint64_t GetNextStockChange(std::uint64_t moveIndex) const;

    /// Applies the events of the context's move in their order, while no move is being simulated.
    void ApplyEventsAt(const SimulationEventContext& context) const;

    /// The moves from that one on are gone: their events happen before the next one.
    void DiscardFrom(std::uint64_t moveIndex);

    void RemoveLast() { Truncate(GetItems().size() - 1); }

    /// To be called when the stock was simulated again.
    void RemoveUnrepeated();

private:
    std::vector<IndexedReplayEvent> TakeAfter(std::uint64_t moveIndex); ///< the events of later moves
};
} // namespace Verifier
