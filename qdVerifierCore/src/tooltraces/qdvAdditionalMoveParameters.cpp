#include "qdVerifierCore/src/tooltraces/qdvAdditionalMoveParameters.h"

#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"

namespace Verifier
{
void qdvAdditionalMoveParameters::SetTurningDecision(VerifierUtil::TurningSpindleMode mode)
{
    hasAutomaticTurning = mode == VerifierUtil::TURNING_SPINDLE_AUTO_SELECT;
    isTurning = mode == VerifierUtil::TURNING_SPINDLE_ON;
}

bool qdvAdditionalMoveParameters::IsTurningMove(std::uint32_t toolTypeCode, const qdvWorkpiece& workpiece,
    const VerifierUtil::qdvToolBehavior& behavior, bool isHelixThreadCut) const
{
    constexpr std::uint32_t kTurningTool = 1;
    if (!workpiece.IsExtendedModel())
        return false;
    if (!hasAutomaticTurning)
        return isTurning;
    return toolTypeCode == kTurningTool && !isHelixThreadCut && behavior.EccentricMode == 0;
}
} // namespace Verifier
