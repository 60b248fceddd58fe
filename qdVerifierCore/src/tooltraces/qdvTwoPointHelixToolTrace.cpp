/*
 * Finds positions on the helix through an interpolator, made anew for each call from both frames,
 * the centre and the normal.
 */
#include "qdVerifierCore/src/tooltraces/qdvTwoPointHelixToolTrace.h"

#include "qdVerifierUtil/src/moves/qdvArcCutInterpolator.h"

namespace Verifier
{
VerifierUtil::qdvArcCutInterpolator qdvTwoPointHelixToolTrace::MakeInterpolator() const
{
    return {GetStartPosition(), m_end, GetCenter(), GetNormal()};
}

qdvToolTrace::Frame qdvTwoPointHelixToolTrace::GetPositionAt(float t) const
{
    return MakeInterpolator().GetFrame(t);
}
} // namespace Verifier
