/*
 * Hands the stored mode to the workpiece's spindle state, without flushing changes first.
 */
#include "qdVerifierCore/src/turning/SetTurningSpindleModeEvent.h"

#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier
{
void SetTurningSpindleModeEvent::Apply(const SimulationEventContext& context) const
{
    context.workpiece.GetSpindleState().SetMode(m_mode);
}
} // namespace Verifier
