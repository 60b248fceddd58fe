#include "qdVerifierCore/src/chunks/DeleteOrKeepChunksEvent.h"

#include "qdVerifierCore/src/chunks/ChunkIdsEvent.h"
#include "qdVerifierCore/src/chunks/qdvChunkDetection.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <algorithm>
#include <iterator>
#include <ranges>

namespace Verifier
{
namespace
{
/// Places inside the chunks that were left after a deletion, or after the last of several with only cuts between them;
/// none if nobody knows.
std::vector<cadcam::qdTPoint3d<float>> FindRest(
    const SimulationEventContext& context, const DeleteOrKeepChunksEvent& deletion)
{
    const auto events = context.simulationList.GetEventList().GetItems();
    auto next = std::ranges::find(events, &deletion, [](const IndexedReplayEvent& item) { return item.event.Get(); });
    while (next != events.end() && dynamic_cast<const DeleteOrKeepChunksEvent*>(next->event.Get()))
        ++next;
    std::vector<cadcam::qdTPoint3d<float>> places;
    if (next != events.end() && next->moveIndex == std::prev(next)->moveIndex)
        if (const auto* const rest = dynamic_cast<const ChunkIdsEvent*>(next->event.Get()))
            std::ranges::copy(rest->value | std::views::values, std::back_inserter(places));
    return places;
}
} // namespace

void DeleteOrKeepChunksEvent::Apply(const SimulationEventContext& context) const
{
    if (context.isPart)
        return;
    qdvWorkpiece& workpiece = context.workpiece;
    qdvChunkDetection().Update(workpiece, qdvChunkDetection::Numbering::KeepIds);
    const auto& [positions, distance, selection] = value;
    std::set<std::int32_t> ids = FindChunksAt(workpiece, positions, distance);
    if (selection == ChunkSelection::These)
        for (const std::int32_t id : FindChunksAt(workpiece, FindRest(context, *this), 0))
            ids.erase(id); // on other nails, what went may hang together with it
    RemoveChunks(workpiece, ids, selection);
}
} // namespace Verifier
