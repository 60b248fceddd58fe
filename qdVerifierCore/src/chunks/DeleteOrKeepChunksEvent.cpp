#include "qdVerifierCore/src/chunks/DeleteOrKeepChunksEvent.h"

#include "qdVerifierCore/src/chunks/qdvChunkDetection.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier
{
void DeleteOrKeepChunksEvent::Apply(const SimulationEventContext& context) const
{
    if (context.isPart)
        return;
    qdvWorkpiece& workpiece = context.workpiece;
    qdvChunkDetection().Update(workpiece, qdvChunkDetection::Numbering::KeepIds);
    const auto& [positions, distance, selection] = value;
    RemoveChunks(workpiece, FindChunksAt(workpiece, positions, distance), selection);
}
} // namespace Verifier
