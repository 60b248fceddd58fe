#include "qdVerifierCore/src/state/qdvEventList.h"

#include "foundation/qdException.h"
#include "foundation/qdNotBuiltYet.h"

namespace Verifier
{
qdvEventList::qdvEventList() : qdvRestorableList("Verifier::qdvEventList") {}

void qdvEventList::AddEvent(const misc::qdAutoPointer<SimulationEvent>& event, std::uint64_t moveIndex)
{
    if (!event)
        misc::ThrowException("Verifier::qdvEventList::AddEvent: Cannot attach null event!");
    Append({moveIndex, event});
}

std::uint64_t qdvEventList::GetNextEventIndex(std::uint64_t moveIndex) const
{
    const auto next = std::ranges::lower_bound(GetItems(), moveIndex, {}, &IndexedReplayEvent::moveIndex);
    return next == GetItems().end() ? kNoEvent : next->moveIndex;
}

void qdvEventList::ApplyEventsAt(const SimulationEventContext& context) const
{
    for (const auto& [moveIndex, event] :
        std::ranges::equal_range(GetItems(), context.moveIndex, {}, &IndexedReplayEvent::moveIndex))
    {
        if (context.slice.GetDivisionCount() > 1 && !event->IsAppliedByEachThread())
            QD_NOT_BUILT_YET("events that one of several threads applies for all");
        event->Apply(context);
    }
}

void qdvEventList::DiscardFrom(std::uint64_t moveIndex)
{
    const auto later = std::ranges::upper_bound(GetItems(), moveIndex, {}, &IndexedReplayEvent::moveIndex);
    std::vector<IndexedReplayEvent> moved(later, GetItems().end());
    Truncate(later - GetItems().begin());
    for (auto& [index, event] : moved)
        Append({moveIndex, std::move(event)});
}
} // namespace Verifier
