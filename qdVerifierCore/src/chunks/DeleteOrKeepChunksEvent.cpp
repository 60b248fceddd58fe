#include "qdVerifierCore/src/chunks/DeleteOrKeepChunksEvent.h"

#include "qdVerifierCore/src/chunks/qdvChunkDetection.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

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
    const auto& [positions, distance, selection] = m_places;
    RemoveChunks(workpiece, FindChunksAt(workpiece, positions, distance), selection);
}
} // namespace Verifier
