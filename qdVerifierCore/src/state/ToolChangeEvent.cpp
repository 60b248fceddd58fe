#include "qdVerifierCore/src/state/ToolChangeEvent.h"

namespace Verifier
{
void ToolChangeEvent::Apply(const SimulationEventContext& context) const
{
    // QD_NOT_BUILT_YET: stocks that keep data for the current tool
}
} // namespace Verifier
