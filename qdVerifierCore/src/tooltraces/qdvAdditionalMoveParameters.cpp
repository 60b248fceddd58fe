/*
 * Turns the host's turning mode into two flags; a mode that is neither automatic nor on clears
 * both.
 */
#include "qdVerifierCore/src/tooltraces/qdvAdditionalMoveParameters.h"

namespace Verifier
{
void qdvAdditionalMoveParameters::SetTurningDecision(VerifierUtil::TurningSpindleMode mode)
{
    hasAutomaticTurning = mode == VerifierUtil::TURNING_SPINDLE_AUTO_SELECT;
    isTurning = mode == VerifierUtil::TURNING_SPINDLE_ON;
}
} // namespace Verifier
