#include "qdVerifierCore/src/turning/SetTurningSpindleModeEvent.h"

#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

namespace Verifier
{
void SetTurningSpindleModeEvent::Apply(const SimulationEventContext& context) const
{
    if (auto* const stock = dynamic_cast<qdvExtFieldWorkpiece*>(&context.workpiece))
        stock->GetSpindleState().SetMode(m_mode);
}
} // namespace Verifier
