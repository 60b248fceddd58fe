/*
 * Interpolates the frame at t between the two end frames that the derived trace supplies.
 */
#include "qdVerifierCore/src/tooltraces/qdvLinearToolTrace.h"

#include "qdVerifierUtil/src/moves/qdvLinearCutInterpolator.h"

namespace Verifier
{
qdvToolTrace::Frame qdvLinearToolTrace::GetPositionAt(float t) const
{
    return VerifierUtil::qdvLinearCutInterpolator(GetStartPosition(), GetEndPosition()).GetFrame(t);
}
} // namespace Verifier
