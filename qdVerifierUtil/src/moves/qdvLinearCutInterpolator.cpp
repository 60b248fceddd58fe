/*
 * Blends two frames along a straight line, returning the stored frames themselves at 0 and 1, so
 * the ends carry no rounding.
 */
#include "qdVerifierUtil/src/moves/qdvLinearCutInterpolator.h"

#include "qdVerifierUtil/src/moves/OrientationInterpolation.h"

namespace VerifierUtil
{
qdvLinearCutInterpolator::Frame qdvLinearCutInterpolator::GetFrame(float t) const
{
    if (t == 0)
        return m_start;
    if (t == 1)
        return m_end;
    return {m_start.position + (m_end.position - m_start.position) * t,
        SwingTwistInterpolate(m_start.rotation, m_end.rotation, t)};
}
} // namespace VerifierUtil
