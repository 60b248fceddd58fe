#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/history/qdvRestorableList.h"
#include "qdVerifierCore/src/state/SimulationEvent.h"

#include <limits>

namespace Verifier
{
/// An event, and the index of the move before which it happens.
struct IndexedReplayEvent
{
    std::uint64_t moveIndex;
    misc::qdAutoPointer<SimulationEvent> event;
};

/// The events between the moves, in their order. Several threads may read the list at the same time.
class qdvEventList : public qdvRestorableList<IndexedReplayEvent>
{
public:
    static constexpr std::uint64_t kNoEvent = std::numeric_limits<std::uint64_t>::max();

    qdvEventList();

    /// Inserts an event before a move, after the events that are already there.
    void AddEvent(const misc::qdAutoPointer<SimulationEvent>& event, std::uint64_t moveIndex);

    /// The first move at or after the given one that has events, or `kNoEvent`.
    std::uint64_t GetNextEventIndex(std::uint64_t moveIndex) const;

    /// The same for events that change the stock.
    std::uint64_t GetNextStockChange(std::uint64_t moveIndex) const;

    struct Addition
    {
        std::uint64_t nextMove;
        SimulationEvent::Box space;
    };

    /// What events before `moveIndex` may have added, in their order.
    std::vector<Addition> FindAdditions(std::uint64_t moveIndex) const;

    /// Tells that no cut was delayed any longer when the given move came; null if any may have been.
    const CutsFinishedEvent* FindFinishedCuts(std::uint64_t moveIndex) const;

    /// Applies all events before the context's move. No move may be simulated meanwhile.
    void ApplyEventsAt(const SimulationEventContext& context) const;

    /// Must be called when this move and all later ones are deleted. Their events then happen before the next new move.
    void DiscardFrom(std::uint64_t moveIndex);

    void RemoveLast() { Truncate(GetItems().size() - 1); }

    /// Removes all `UnrepeatedEvent`s. Must be called after the stock was simulated again, as it then lacks their
    /// changes.
    void RemoveUnrepeated();

private:
    std::vector<IndexedReplayEvent> TakeAfter(std::uint64_t moveIndex); ///< removes the events of later moves
};
} // namespace Verifier
