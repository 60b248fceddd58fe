/*
 * Moves a frame through a signed sweep in degrees, which may exceed a full turn, while radius and
 * height grow in proportion to t. The end isn't stored but follows from the same formula as the
 * points between.
 */
#include "qdVerifierUtil/src/moves/qdvArcSweepCutInterpolator.h"

#include "foundation/qdException.h"
#include "qdverifiermath/MATH.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace VerifierUtil
{
qdvArcSweepCutInterpolator::qdvArcSweepCutInterpolator(
    const Frame& start, float sweepAngle, const Point& center, const Point& normal, float height, float radiusChange)
    : m_start(start),
      m_path(center, normal, start.position, "VerifierUtil::qdvArcSweepCutInterpolator::qdvArcSweepCutInterpolator"),
      m_sweepAngle(sweepAngle),
      m_height(height),
      m_radiusChange(radiusChange)
{
}

qdvArcSweepCutInterpolator::Frame qdvArcSweepCutInterpolator::GetFrame(float t) const
{
    if (t <= 0)
        return m_start;
    // A start on the axis gives no direction to count the angle from.
    if (m_path.GetStartRadius() == 0)
        misc::ThrowException("VerifierUtil::qdvArcSweepCutInterpolator::GetFrame: "
                             "Arc sweep cut center and start point must be different.");

    // Whole turns drop out: 720 degrees at t = 0.75 are 540, hence 180.
    const float angle = std::fmod(t * m_sweepAngle, 360.f);
    return {m_path.GetPoint(
                MATH::SinDeg(angle), MATH::CosDeg(angle), m_path.GetStartRadius() + t * m_radiusChange, t * m_height),
        m_start.rotation};
}

float qdvArcSweepCutInterpolator::GetLength() const
{
    const float sweep = m_sweepAngle * std::numbers::pi_v<float> / 180;
    return std::hypot(sweep * (m_path.GetStartRadius() + m_radiusChange / 2), m_height, m_radiusChange);
}

float qdvArcSweepCutInterpolator::GetLargestRadius() const
{
    // The radius may pass through the axis: 2 changed by -5 ends 3 away on the other side.
    return std::max(m_path.GetStartRadius(), std::abs(m_path.GetStartRadius() + m_radiusChange));
}
} // namespace VerifierUtil
