/*
 * Flushes the workpiece's changes first, then gives its spindle state the stored axis.
 */
#include "qdVerifierCore/src/turning/SetTurningRotaryAxisEvent.h"

#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier
{
void SetTurningRotaryAxisEvent::Apply(const SimulationEventContext& context) const
{
    context.workpiece.FlushChanges();
    context.workpiece.GetSpindleState().SetTurningAxis(m_axis, context.workpiece);
}
} // namespace Verifier
