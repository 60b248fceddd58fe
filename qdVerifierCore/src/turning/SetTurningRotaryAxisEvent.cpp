#include "qdVerifierCore/src/turning/SetTurningRotaryAxisEvent.h"

#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

namespace Verifier
{
void SetTurningRotaryAxisEvent::Apply(const SimulationEventContext& context) const
{
    auto* const stock = dynamic_cast<qdvExtFieldWorkpiece*>(&context.workpiece);
    if (!stock)
        return;
    stock->FlushChanges();
    stock->GetSpindleState().SetTurningAxis(m_axis, *stock);
}
} // namespace Verifier
