#include "qdVerifierCore/src/engine/ChangeStock.h"

#include "qdVerifierCore/src/engine/CurrentSimulation.h"

#include <algorithm>
#include <ranges>
#include <vector>

namespace Verifier
{
namespace
{
/// Only events of moves that wait can come after it.
void RemoveEvent(qdvSimulationList& list, const SimulationEvent& event)
{
    const auto items = list.GetEventList().GetItems();
    const auto isMeant = [&](const IndexedReplayEvent& item) { return item.event.Get() == &event; };
    const auto place = std::ranges::find_if(items | std::views::reverse, isMeant).base();
    const std::vector<IndexedReplayEvent> later(place, items.end());
    for (std::size_t i = 0; i <= later.size(); ++i)
        list.RemoveLastEvent();
    for (const IndexedReplayEvent& item : later)
        list.AddEvent(item.event, item.moveIndex);
}
} // namespace

bool ChangeStock(CurrentSimulation& simulation, const misc::qdAutoPointer<SimulationEvent>& event,
    const std::function<bool()>& change)
{
    simulation.AddStockChange(event); // first: if memory ran out after the change, nobody would know of it
    try
    {
        if (change())
            return true;
    }
    catch (...)
    {
        RemoveEvent(simulation.GetList(), *event);
        throw;
    }
    RemoveEvent(simulation.GetList(), *event);
    return false;
}
} // namespace Verifier
