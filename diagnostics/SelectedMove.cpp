/*
 * Fetches a move with the kept result of its simulation.
 */
#include "diagnostics/SelectedMove.h"

#include "qdVerifierCore/src/engine/qdvEngine.h"

#include <algorithm>

namespace Verifier
{
// The base comes first, since trace and result need its move and index.
SelectedMove::SelectedMove(const qdvEngine& itsEngine, std::int64_t wantedIndex)
    : qdvListedMove(itsEngine.GetSimulationList().GetMove(std::min(
          wantedIndex, static_cast<std::int64_t>(itsEngine.GetSimulationList().GetMoveList().GetCount()) - 1))),
      engine(itsEngine),
      trace(move.GetTrace()),
      result(engine.GetMoveSimulator().FindKeptResult(index))
{
}

bool SelectedMove::HasCollided(qdvToolElementType part) const
{
    using VerifierUtil::VerificationResult;
    // Each part has its bit, counted from the flute's. Without a result the whole move answers.
    return result ? result->collisionFlags & VerificationResult::FluteCollision << ToIndex(part) : move.HasCollided();
}
} // namespace Verifier
