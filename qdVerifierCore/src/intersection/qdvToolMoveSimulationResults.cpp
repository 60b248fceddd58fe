/*
 * Merges results by uniting them: part flags 1 and 2 give 3, so a flag set in either result stays
 * set, and `source` is left unchanged.
 */
#include "qdVerifierCore/src/intersection/qdvToolMoveSimulationResults.h"

namespace Verifier
{
qdvToolMoveSimulationResults& MergeVerificationResult(
    qdvToolMoveSimulationResults& target, const qdvToolMoveSimulationResults& source)
{
    for (std::size_t part = 0; part < target.partFlags.size(); ++part)
        target.partFlags[part] |= source.partFlags[part];
    target.flags |= source.flags;
    target.changedBox.Extend(source.changedBox);
    target.turningBox.Extend(source.turningBox);
    return target;
}
} // namespace Verifier
