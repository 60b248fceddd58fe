/*
 * Keeps events sorted by the index of the move they precede, and in order of insertion where
 * indices are equal. The lookups are binary searches that depend on this order. Insertion and
 * deletion work at the end of the list: later events are taken off and, where needed, appended
 * again.
 */
#include "qdVerifierCore/src/state/qdvEventList.h"

#include "foundation/Require.h"

#include <algorithm>
#include <ranges>

namespace Verifier
{
qdvEventList::qdvEventList() : qdvRestorableList("Verifier::qdvEventList") {}

void qdvEventList::AddEvent(const misc::qdAutoPointer<SimulationEvent>& event, std::uint64_t moveIndex)
{
    // The other methods use the events without checking for null.
    misc::Require(event, "Verifier::qdvEventList::AddEvent: Cannot attach null event!");
    // With events at 2, 5, 5 and 8, a new one at 5 takes off only the 8, is appended after both
    // fives, and then the 8 returns.
    const std::vector<IndexedReplayEvent> later = TakeAfter(moveIndex);
    Append({moveIndex, event});
    std::ranges::for_each(later, [this](const IndexedReplayEvent& item) { Append(item); });
}

std::vector<IndexedReplayEvent> qdvEventList::TakeAfter(std::uint64_t moveIndex)
{
    const auto later = std::ranges::upper_bound(GetItems(), moveIndex, {}, &IndexedReplayEvent::moveIndex);
    // Copied before truncating, which removes the originals.
    std::vector<IndexedReplayEvent> taken(later, GetItems().end());
    if (!taken.empty())
        Truncate(later - GetItems().begin());
    return taken;
}

std::uint64_t qdvEventList::GetNextEventIndex(std::uint64_t moveIndex) const
{
    const auto next = std::ranges::lower_bound(GetItems(), moveIndex, {}, &IndexedReplayEvent::moveIndex);
    return next == GetItems().end() ? kNoEvent : next->moveIndex;
}

std::uint64_t qdvEventList::GetNextStockChange(std::uint64_t moveIndex) const
{
    const auto later = std::ranges::subrange(
        std::ranges::lower_bound(GetItems(), moveIndex, {}, &IndexedReplayEvent::moveIndex), GetItems().end());
    // Events that leave the stock alone are passed over, so this can lie beyond the result of
    // `GetNextEventIndex`.
    const auto next =
        std::ranges::find_if(later, [](const IndexedReplayEvent& item) { return item.event->ChangesStock(); });
    return next == later.end() ? kNoEvent : next->moveIndex;
}

std::vector<qdvEventList::Addition> qdvEventList::FindAdditions(std::uint64_t moveIndex) const
{
    std::vector<Addition> additions;
    // Events at `moveIndex` itself are included, since they happen before that move. Those with an
    // invalid box add no space and are left out.
    for (const IndexedReplayEvent& item : GetItems())
        if (item.moveIndex > moveIndex)
            break;
        else if (const SimulationEvent::Box space = item.event->GetAddedSpace(); space.IsValid())
            additions.push_back({item.moveIndex, space});
    return additions;
}

const CutsFinishedEvent* qdvEventList::FindFinishedCuts(std::uint64_t moveIndex) const
{
    const CutsFinishedEvent* last = nullptr;
    // Only events directly before this move count; an earlier one says nothing about cuts delayed
    // since. The last of several wins.
    for (const auto& item : std::ranges::equal_range(GetItems(), moveIndex, {}, &IndexedReplayEvent::moveIndex))
        if (const auto* const event = dynamic_cast<const CutsFinishedEvent*>(item.event.Get()))
            last = event;
    return last;
}

void qdvEventList::ApplyEventsAt(const SimulationEventContext& context) const
{
    // No iterators: an event may run the host's code, which can add events by asking for chunks.
    std::size_t i = std::ranges::lower_bound(GetItems(), context.moveIndex, {}, &IndexedReplayEvent::moveIndex) -
                    GetItems().begin();
    // The size is read again in each round, so events that are added for this same move meanwhile
    // are applied too.
    for (; i < GetItems().size() && GetItems()[i].moveIndex == context.moveIndex; ++i)
        GetItems()[i].event->Apply(context);
}

void qdvEventList::DiscardFrom(std::uint64_t moveIndex)
{
    // If moves from 4 on are deleted, events at 4 stay and those at 6 and 9 move to 4, still in
    // their order.
    for (auto& [index, event] : TakeAfter(moveIndex))
        Append({moveIndex, std::move(event)});
}

void qdvEventList::RemoveUnrepeated()
{
    // A copy, because `GetItems` only refers to the items that are removed next.
    const std::vector<IndexedReplayEvent> all(GetItems().begin(), GetItems().end());
    Truncate(0);
    for (const IndexedReplayEvent& item : all)
        if (!dynamic_cast<const UnrepeatedEvent*>(item.event.Get()))
            Append(item);
}
} // namespace Verifier
