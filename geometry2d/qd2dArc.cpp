/*
 * Keeps an arc as a start angle and a sweep, plus a flag for running it the other way, with both
 * end points held beside them. The ends are calculated from the angles or taken over from the
 * caller and checked. Getters translate the flag into travel order; the angle setters and SplitAt
 * fold it into the angles and clear it. Each setter recalculates the ends, so exact ones passed
 * earlier are lost.
 */
#include "geometry2d/qd2dArc.h"

#include "foundation/Require.h"
#include "geometry2d/qd2dVectorAngles.h"
#include "qdverifiermath/MATH.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace cadcam
{
namespace
{
template <class T>
void CheckRange(T minimum, T maximum, T value)
{
    // Written as a negation so that NaN, for which both comparisons are false, is refused too.
    if (!(value >= minimum && value <= maximum))
        throw misc::qdRangeException<T>(minimum, maximum, value, 0);
}

template <class T>
void CheckRadius(T radius)
{
    constexpr T kLargestRadius = std::is_same_v<T, float> ? T(3e38f) : T(1e308);
    CheckRange<T>(0, kLargestRadius, radius);
}

/// How far computed points may be off: a share of all lengths that took part.
template <class T>
T GetAllowedDeviation(const qdTPoint2d<T>& center, const qdTPoint2d<T>& start, const qdTPoint2d<T>& end, T radius)
{
    return (Length(center) + Length(start) + 2 * radius + Length(end) + 1) * Verifier::Math::Epsilon<T>();
}
} // namespace

template <class T>
qd2dArc<T>::qd2dArc(const Point& center, T radius, T startAngle, T sweepAngle)
    : m_center(center), m_radius(radius), m_startAngle(startAngle), m_sweepAngle(sweepAngle)
{
    CheckRadius(radius);
    CheckRange<T>(0, 360, startAngle);
    CheckRange<T>(-360, 360, sweepAngle);
    UpdateEnds();
}

template <class T>
qd2dArc<T>::qd2dArc(const Point& center, T radius, T startAngle, T sweepAngle, const Point& start, const Point& end)
    : qd2dArc(center, radius, startAngle, sweepAngle)
{
    const T deviation = GetAllowedDeviation(center, start, end, radius);
    misc::Require(Length(m_start - start) <= deviation && Length(m_end - end) <= deviation,
        std::is_same_v<T, float> ? "cadcam::qd2dArc<float>::qd2dArc: Arc end points are in conflict with other data."
                                 : "cadcam::qd2dArc<double>::qd2dArc: Arc end points are in conflict with other data.");
    m_start = start;
    m_end = end;
}

// The sweep is calculated from m_startAngle, which therefore has to be declared before it.
template <class T>
qd2dArc<T>::qd2dArc(const Point& center, const Point& start, const Point& end, bool isClockwise)
    : m_center(center),
      m_radius((Length(center - start) + Length(center - end)) / 2),
      m_startAngle(GetPolarAngleDeg(start - center)),
      m_sweepAngle(GetPolarAngleDeg(end - center) - m_startAngle),
      m_start(start),
      m_end(end)
{
    // From 90 to 0 the difference is -90, which becomes 270 counter-clockwise. Equal ends have
    // difference 0, which turns into -360 for a clockwise arc and stays 0 otherwise.
    if (isClockwise != (m_sweepAngle < 0))
        m_sweepAngle += m_sweepAngle >= 0 ? -360 : 360;
    CheckRadius(m_radius);

    const T deviation = GetAllowedDeviation(center, start, end, m_radius);
    if (std::abs(Length(center - start) - m_radius) > deviation ||
        std::abs(Length(center - end) - m_radius) > deviation)
        misc::ThrowException("Provided start/end points to Arc constructor are in different distance from center.");
}

template <class T>
T qd2dArc<T>::GetStartAngle() const
{
    // Reversed, travel starts where the stored sweep ends: 350 + 40 = 390 gives 30.
    return m_isReversed ? FlooredRemainder<T>(m_startAngle + m_sweepAngle, 360) : m_startAngle;
}

template <class T>
void qd2dArc<T>::SetRadius(T radius)
{
    CheckRadius(radius);
    m_radius = radius;
    UpdateEnds();
}

template <class T>
void qd2dArc<T>::SetStartAngle(T angle)
{
    CheckRange<T>(0, 360, angle);
    // Has to be read while the flag is still set: an arc stored with sweep 90 but reversed keeps
    // its sweep of -90.
    m_sweepAngle = GetSweepAngle();
    m_startAngle = angle;
    m_isReversed = false;
    UpdateEnds();
}

template <class T>
void qd2dArc<T>::SetSweepAngle(T angle)
{
    CheckRange<T>(-360, 360, angle);
    // GetStartAngle needs the old sweep and the flag, so both change only afterwards.
    m_startAngle = GetStartAngle();
    m_sweepAngle = angle;
    m_isReversed = false;
    UpdateEnds();
}

template <class T>
typename qd2dArc<T>::Point qd2dArc<T>::GetPointAtAngle(T angle) const
{
    return m_center + Point{MATH::CosDeg(angle), MATH::SinDeg(angle)} * m_radius;
}

template <class T>
T qd2dArc<T>::GetSweepTo(const Point& point) const
{
    const T turn = GetPolarAngleDeg(point - m_center) - GetStartAngle();
    // Counter-clockwise from 350 to a point at 10, the turn of -340 becomes 20. Clockwise from 10
    // to 350, the turn of 340 becomes -20.
    return IsClockwise() ? -FlooredRemainder<T>(-turn, 360) : FlooredRemainder<T>(turn, 360);
}

template <class T>
std::pair<qd2dArc<T>, qd2dArc<T>> qd2dArc<T>::SplitAt(T sweep, const Point& joint) const
{
    // The copies hold their ends in travel order already, and UpdateEnds would replace the exact
    // ones. With start 30 and sweep 100, a split at 40 gives 30 to 70 and 70 to 130.
    qd2dArc before = *this;
    before.m_startAngle = GetStartAngle();
    before.m_sweepAngle = sweep;
    before.m_isReversed = false;
    before.m_end = joint;

    qd2dArc after = *this;
    after.m_startAngle = FlooredRemainder<T>(before.m_startAngle + sweep, 360);
    after.m_sweepAngle = GetSweepAngle() - sweep;
    after.m_isReversed = false;
    after.m_start = joint;
    return {before, after};
}

template <class T>
qd2dBoundingBox<T> qd2dArc<T>::GetBoundingBox() const
{
    qd2dBoundingBox<T> box(m_start, m_end);
    const T start = GetStartAngle();
    const T end = start + GetSweepAngle();
    const auto [lowest, highest] = std::minmax(start, end);
    // Start angles up to 360 with sweeps up to 360 either way span -360 to 720. An arc from 45 to
    // 135 passes 90 and so gains its top point; the ends are in the box already.
    for (int quadrant = -360; quadrant <= 720; quadrant += 90)
        if (lowest < quadrant && quadrant < highest)
            box.Extend(GetPointAtAngle(static_cast<T>(quadrant)));
    return box;
}

template <class T>
T qd2dArc<T>::GetLength() const
{
    return std::abs(m_sweepAngle) * m_radius * std::numbers::pi_v<T> / 180;
}

template <class T>
void qd2dArc<T>::Reverse()
{
    m_isReversed = !m_isReversed;
    std::swap(m_start, m_end);
}

/// Both ends of a full circle lie at its start angle.
template <class T>
void qd2dArc<T>::UpdateEnds()
{
    m_start = GetPointAtAngle(m_startAngle);
    // Adding 360 could round to a slightly different point, and the circle would not close.
    m_end = IsFullCircle() ? m_start : GetPointAtAngle(m_startAngle + m_sweepAngle);
    if (m_isReversed)
        std::swap(m_start, m_end);
}

template class qd2dArc<float>;
template class qd2dArc<double>;
} // namespace cadcam
