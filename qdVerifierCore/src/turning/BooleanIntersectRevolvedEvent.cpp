/*
 * Intersects the context's workpiece with the stored revolved profile; whether the stock changed
 * is not passed on.
 */
#include "qdVerifierCore/src/turning/BooleanIntersectRevolvedEvent.h"

#include "qdVerifierCore/src/turning/IntersectRevolved.h"

namespace Verifier
{
void BooleanIntersectRevolvedEvent::Apply(const SimulationEventContext& context) const
{
    IntersectRevolved(context.workpiece, m_solid.profile, m_solid.axis, m_solid.stamp);
}
} // namespace Verifier
