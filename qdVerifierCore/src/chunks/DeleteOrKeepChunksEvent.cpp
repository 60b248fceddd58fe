#include "qdVerifierCore/src/chunks/DeleteOrKeepChunksEvent.h"

#include "qdVerifierCore/src/chunks/qdvChunkDetection.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <algorithm>
#include <utility>

namespace Verifier
{
DeleteOrKeepChunksEvent::DeleteOrKeepChunksEvent(Places places) : m_places(std::move(places)) {}

void DeleteOrKeepChunksEvent::Apply(const SimulationEventContext& context) const
{
    if (context.isPart)
        return;
    qdvWorkpiece& workpiece = context.workpiece;
    qdvChunkDetection().Update(workpiece, qdvChunkDetection::Numbering::KeepIds);
    const float distance =
        std::max(m_places.distance, kNearestNail * workpiece.GetPrecision()); // that may be coarser now
    RemoveChunks(workpiece, FindChunksAt(workpiece, m_places.positions, distance), m_places.selection);
    workpiece.MarkChangedInBox(workpiece.GetStockBox()); // who follows the chunks knows neither the ids nor the changes
}
} // namespace Verifier
