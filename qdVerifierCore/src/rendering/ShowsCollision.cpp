#include "qdVerifierCore/src/rendering/ShowsCollision.h"

#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"

namespace Verifier
{
/// What else the tool has cut in the same move may count, too. In a rapid move every cut is a collision.
bool ShowsCollision(const qdvVertexData& data, const qdvToolMove* move, const VerifierUtil::qdvCollisionColorMode& mode)
{
    return move && move->HasCollided() &&
           (!mode.m_markCollidingElementsOnly || move->GetParameters().isRapid ||
               data.flags & qdvVertexData::FlagMarked);
}
} // namespace Verifier
