/*
 * Tells whether a mark comes from a collision: the move named by the data must be found and have
 * collided, and the flag must be set.
 */
#include "qdVerifierCore/src/rendering/IsCollisionMark.h"

#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"

namespace Verifier
{
bool IsCollisionMark(const qdvVertexData& data, const qdvSimulationList& simulation)
{
    const qdvToolMove* const move = simulation.GetMoveList().FindMove(data.GetMove());
    return move && move->HasCollided() && (data.flags & qdvVertexData::FlagMarked) != 0;
}
} // namespace Verifier
