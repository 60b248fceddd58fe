#include "qdVerifierCore/src/turning/ResetTurningSpindleModeEvent.h"

#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

namespace Verifier
{
void ResetTurningSpindleModeEvent::Apply(const SimulationEventContext& context) const
{
    if (auto* const stock = dynamic_cast<qdvExtFieldWorkpiece*>(&context.workpiece))
        stock->GetSpindleState().ResetLastChangeWasTurning();
}
} // namespace Verifier
