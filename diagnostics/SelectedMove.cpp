#include "diagnostics/SelectedMove.h"

#include "qdVerifierCore/src/engine/qdvEngine.h"

#include <algorithm>

namespace Verifier
{
SelectedMove::SelectedMove(const qdvEngine& itsEngine, std::int64_t wantedIndex)
    : engine(itsEngine),
      index(std::min(wantedIndex, static_cast<std::int64_t>(engine.GetSimulationList().GetMoveList().GetCount()) - 1)),
      move(engine.GetSimulationList().GetMoveList().GetMoveUnsafe(index)),
      trace(move.GetTrace()),
      tool(engine.GetSimulationList().GetToolList().GetToolOfMove(move)),
      behavior(engine.GetSimulationList().GetAdditionalToolData().GetToolBehaviors().Get(tool.GetIndex(), index)),
      parameters(engine.GetSimulationList().GetParameterList().GetParametersAt(index)),
      result(engine.GetMoveSimulator().FindKeptResult(index))
{
}

bool SelectedMove::HasCollided(qdvToolElementType part) const
{
    using VerifierUtil::VerificationResult;
    return result ? result->collisionFlags & VerificationResult::FluteCollision << ToIndex(part) : move.HasCollided();
}
} // namespace Verifier
