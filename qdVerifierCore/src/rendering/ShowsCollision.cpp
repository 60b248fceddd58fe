#include "qdVerifierCore/src/rendering/ShowsCollision.h"

#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"

namespace Verifier
{
/// In a rapid move every cut is a collision. In others, unless the mode marks only the colliding elements, all that the
/// move has cut counts, too.
bool ShowsCollision(const qdvVertexData& data, const qdvToolMove* move, const VerifierUtil::qdvCollisionColorMode& mode)
{
    return move && move->HasCollided() &&
           (!mode.m_markCollidingElementsOnly || move->GetParameters().isRapid ||
               data.flags & qdvVertexData::FlagMarked);
}
} // namespace Verifier
