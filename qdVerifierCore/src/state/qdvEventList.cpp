#include "qdVerifierCore/src/state/qdvEventList.h"

#include "foundation/Require.h"

namespace Verifier
{
qdvEventList::qdvEventList() : qdvRestorableList("Verifier::qdvEventList") {}

void qdvEventList::AddEvent(const misc::qdAutoPointer<SimulationEvent>& event, std::uint64_t moveIndex)
{
    misc::Require(event, "Verifier::qdvEventList::AddEvent: Cannot attach null event!");
    const std::vector<IndexedReplayEvent> later = TakeAfter(moveIndex);
    AppendEvent(moveIndex, event);
    for (const IndexedReplayEvent& item : later)
        AppendEvent(item.moveIndex, item.event);
}

void qdvEventList::AppendEvent(std::uint64_t moveIndex, const misc::qdAutoPointer<SimulationEvent>& event)
{
    const auto* const tools = dynamic_cast<const RepeatedToolsEvent*>(event.Get());
    const std::uint64_t before = GetItems().empty() ? 0 : GetItems().back().repeatedToolCount;
    Append({moveIndex, event, before + (tools ? tools->value.count : 0)});
}

std::vector<IndexedReplayEvent> qdvEventList::TakeAfter(std::uint64_t moveIndex)
{
    const auto later = std::ranges::upper_bound(GetItems(), moveIndex, {}, &IndexedReplayEvent::moveIndex);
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
    const auto next =
        std::ranges::find_if(later, [](const IndexedReplayEvent& item) { return item.event->ChangesStock(); });
    return next == later.end() ? kNoEvent : next->moveIndex;
}

std::uint64_t qdvEventList::CountRepeatedTools(std::uint64_t moveIndex) const
{
    if (GetItems().empty() || GetItems().back().repeatedToolCount == 0) // true for most hosts
        return 0;
    const auto later = std::ranges::upper_bound(GetItems(), moveIndex, {}, &IndexedReplayEvent::moveIndex);
    return later == GetItems().begin() ? 0 : std::prev(later)->repeatedToolCount;
}

void qdvEventList::ApplyEventsAt(const SimulationEventContext& context) const
{
    // No iterators: an event may run the host's code, which can add events by asking for chunks.
    std::size_t i = std::ranges::lower_bound(GetItems(), context.moveIndex, {}, &IndexedReplayEvent::moveIndex) -
                    GetItems().begin();
    for (; i < GetItems().size() && GetItems()[i].moveIndex == context.moveIndex; ++i)
        GetItems()[i].event->Apply(context);
}

void qdvEventList::DiscardFrom(std::uint64_t moveIndex)
{
    for (const auto& [index, event, unused] : TakeAfter(moveIndex))
        AppendEvent(moveIndex, event);
}

void qdvEventList::RemoveUnrepeated()
{
    const std::vector<IndexedReplayEvent> all(GetItems().begin(), GetItems().end());
    Truncate(0);
    for (const IndexedReplayEvent& item : all)
        if (!dynamic_cast<const UnrepeatedEvent*>(item.event.Get()))
            AppendEvent(item.moveIndex, item.event);
}
} // namespace Verifier
