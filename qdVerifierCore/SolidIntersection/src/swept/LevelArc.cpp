/*
 * Reduces an arc's centre and ends to the values from which `Find` and `Clip` work out places and
 * rows without computing angles.
 */
#include "qdVerifierCore/SolidIntersection/src/swept/LevelArc.h"

#include <algorithm>

namespace Verifier::SI
{
LevelArc::LevelArc(const Vector& center, const Vector& from, const Vector& to) : m_center(center)
{
    const auto getLevel = [&](const Vector& place) -> Vector { return {place.x - center.x, place.y - center.y, 0}; };
    const Vector first = getLevel(from);
    const Vector last = getLevel(to);
    m_radius = Length(first);
    m_change = Length(last) - m_radius;
    m_smallestRadius = std::min(m_radius, m_radius + m_change);
    m_largestRadius = std::max(m_radius, m_radius + m_change);
    const Vector middle = cadcam::Normalized(first / m_radius + last / (m_radius + m_change));
    m_middleX = middle.x;
    m_middleY = middle.y;
    const double sine = Cross(first, last).z;
    m_side = sine < 0 ? -1 : 1;
    const double turn = std::atan2(std::abs(sine), Dot(first, last));
    m_length = turn * (m_radius + m_change / 2);
    // `Find` measures from half way: at the end, half that angle is turn / 4, giving time 0.5 +
    // 0.5 = 1.
    m_timePerTangent = 0.5 / std::tan(turn / 4);

    for (int axis = 0; axis < 2; ++axis)
    {
        m_reaches[axis] = MakeRange(first[axis], last[axis]);
        // Here the arc bulges beyond both ends: from 45 to 135 degrees at radius 10, Y reaches 10,
        // not 7.07.
        if (std::abs(middle[axis]) > std::cos(turn / 2))
            (middle[axis] < 0 ? m_reaches[axis].first : m_reaches[axis].last) =
                std::copysign(m_largestRadius, middle[axis]);
    }
    // An end rounded slightly across the centre still counts as one-sided, so `Clip` can leave out
    // the hole.
    const double kBeside = 2e-4 * m_radius; // for quarters
    m_isRight = m_reaches[0].first >= -kBeside;
    m_isLeft = m_reaches[0].last <= kBeside;
}
} // namespace Verifier::SI
