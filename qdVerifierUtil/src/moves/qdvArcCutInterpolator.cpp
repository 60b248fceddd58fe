/*
 * Carries a tool frame along an arc that may also climb or spiral. The constructor measures the
 * end in the cylinder coordinates of `m_path` and keeps its radius, height and sweep. `GetFrame`
 * blends these by t and turns the orientation separately, so both must share the same t.
 */
#include "qdVerifierUtil/src/moves/qdvArcCutInterpolator.h"

#include "foundation/qdException.h"
#include "qdVerifierUtil/src/moves/OrientationInterpolation.h"
#include "qdverifiermath/MATH.h"

#include <cmath>
#include <limits>
#include <numbers>

namespace VerifierUtil
{
namespace
{
constexpr float kPi = std::numbers::pi_v<float>;

/// The angle on the way forward. An end that rounding has put just behind the start is no full turn ahead.
float ToSweep(float angle, float rounding)
{
    if (angle >= 0)
        return angle;
    // An angle of -π/2 becomes 3π/2, three quarters of a turn forward. An end equal to the start
    // gives 0, not a full circle.
    return angle > -rounding ? 0 : 2 * kPi + angle;
}
} // namespace

qdvArcCutInterpolator::qdvArcCutInterpolator(
    const Frame& start, const Frame& end, const Point& center, const Point& normal)
    : m_start(start),
      m_end(end),
      m_path(center, normal, start.position, "VerifierUtil::qdvArcCutInterpolator::qdvArcCutInterpolator")
{
    const qdvTurnPath::Coordinates ending = m_path.GetCoordinates(end.position);
    m_endRadius = ending.radius;
    m_endHeight = ending.height;

    constexpr float kOnAxis = 1e-6f;
    const float smallestRadius = std::min(m_path.GetStartRadius(), m_endRadius);
    if (smallestRadius <= kOnAxis + kOnAxis * GetLargestRadius())
        misc::ThrowException("VerifierUtil::qdvArcCutInterpolator::qdvArcCutInterpolator: "
                             "Can't simulate arcmove with endpoint on rotation-axis!");

    // Rounding in the coordinates weighs more on a small radius: with coordinates adding up to
    // 3000 and a radius of 1, ends up to about 0.00036 radians behind count as the start.
    const float coordinates = Length(start.position) + Length(end.position) + Length(center);
    m_sweep = ToSweep(ending.angle, std::numeric_limits<float>::epsilon() * (4 + coordinates / smallestRadius));
}

qdvArcCutInterpolator::Frame qdvArcCutInterpolator::GetFrame(float t) const
{
    if (t == 0)
        return m_start;
    if (t == 1)
        return m_end;

    constexpr float kNearlyEqual = 0.98481f; // orientations less than 20 degrees apart
    float sine;
    float cosine;
    MATH::SinCos(m_sweep * t, sine, cosine);
    return {m_path.GetPoint(sine, cosine, std::lerp(m_path.GetStartRadius(), m_endRadius, t), m_endHeight * t),
        SlerpWithThreshold(m_start.rotation, m_end.rotation, t, kNearlyEqual)};
}

float qdvArcCutInterpolator::GetLength() const
{
    // Arc at the mean radius, climb and radius change are taken as perpendicular, which is exact
    // while the radius stays constant.
    return std::hypot(
        m_sweep * (m_path.GetStartRadius() + m_endRadius) / 2, m_endHeight, m_endRadius - m_path.GetStartRadius());
}

float qdvArcCutInterpolator::GetSweepAngle() const
{
    return m_sweep * 180 / kPi;
}
} // namespace VerifierUtil
