/*
 * Passes the reset on to the workpiece's spindle state; the event holds no data of its own.
 */
#include "qdVerifierCore/src/turning/ResetTurningSpindleModeEvent.h"

#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier
{
void ResetTurningSpindleModeEvent::Apply(const SimulationEventContext& context) const
{
    context.workpiece.GetSpindleState().ResetLastChangeWasTurning();
}
} // namespace Verifier
