/*
 * Answers each query about the sweep by building an interpolator anew from the stored start frame,
 * angle, height and radius change, so none is kept between calls.
 */
#include "qdVerifierCore/src/tooltraces/qdvSweepHelixToolTrace.h"

#include "qdVerifierUtil/src/moves/qdvArcSweepCutInterpolator.h"

namespace Verifier
{
VerifierUtil::qdvArcSweepCutInterpolator qdvSweepHelixToolTrace::MakeInterpolator() const
{
    return {GetStartPosition(), m_sweepAngle, GetCenter(), GetNormal(), m_height, m_radiusChange};
}

qdvToolTrace::Frame qdvSweepHelixToolTrace::GetPositionAt(float t) const
{
    return MakeInterpolator().GetFrame(t);
}
} // namespace Verifier
