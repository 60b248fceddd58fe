#pragma once

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <array>
#include <cmath>

namespace Verifier::SI
{
/// A way about an upright line, by less than half a turn, seen from above. It may come a little nearer to that line, as
/// where a program was rounded.
class LevelArc
{
public:
    using Vector = cadcam::qdTPoint3d<double>;

    LevelArc(const Vector& center, const Vector& from, const Vector& to);

    const Vector& GetCenter() const { return m_center; }
    double GetLength() const { return m_length; }

    /// What it covers along X (0) and Y (1), from the centre.
    const Range<double>& GetReach(int axis) const { return m_reaches[axis]; }

    /// A place as a straight way would see it.
    struct Place
    {
        double along; ///< from the start
        double beside;
        double aheadX; ///< the way's direction where it passes the place
        double aheadY;
    };
    __attribute__((always_inline)) Place Find(double x, double y) const
    {
        constexpr double kNothing = 1e-60;
        constexpr double kFarAway = 1e9;
        const double outX = x - m_center.x;
        const double outY = y - m_center.y;
        const double distance = std::sqrt(outX * outX + outY * outY);
        const double sine = m_side * (m_middleX * outY - m_middleY * outX);
        const double cosine = m_middleX * outX + m_middleY * outY;
        const double side = std::abs(sine) > kNothing ? sine : kNothing;
        const double front = distance + cosine;
        const double tangent = // of half the angle: exact where it matters
            cosine < 0 ? (distance - cosine) / side : sine / (front > kNothing ? front : kNothing);
        const double time = 0.5 + tangent * m_timePerTangent;
        const double bounded = time < -kFarAway ? -kFarAway : time < kFarAway ? time : kFarAway;
        const double passed = time < 0 ? 0 : time < 1 ? time : 1;
        const double turn = m_side / (distance > 0 ? distance : 1);
        return {bounded * m_length, m_side * (m_radius + passed * m_change - distance), -outY * turn, outX * turn};
    }

    /// Keeps the columns of a row that a disc reaches on the way, at least. All count from the centre.
    __attribute__((always_inline)) Range<double> Clip(const Range<double>& columns, double row, double radius) const
    {
        const double outer = m_largestRadius + radius;
        const double inner = m_smallestRadius - radius;
        const double widest = outer * outer - row * row;
        const double hole = inner > 0 ? inner * inner - row * row : 0;
        const double outside = widest > 0 ? std::sqrt(widest) : 0;
        const double inside = hole > 0 ? std::sqrt(hole) : -kFarthest;
        Range<double> reached{m_isRight ? inside : -outside, m_isLeft ? -inside : outside};
        Verifier::Keep(reached, columns);
        Verifier::Keep(reached, {m_reaches[0].first - radius, m_reaches[0].last + radius});
        const bool isReached = row >= m_reaches[1].first - radius && row <= m_reaches[1].last + radius;
        return {reached.first, isReached ? reached.last : -kFarthest};
    }

private:
    Vector m_center;
    double m_side; ///< 1 when it turns to the left
    double m_radius;
    double m_change;
    double m_smallestRadius;
    double m_largestRadius;
    double m_length;
    double m_middleX; ///< the direction from the centre to half way
    double m_middleY;
    double m_timePerTangent;
    std::array<Range<double>, 2> m_reaches;
    bool m_isRight; ///< of the centre, all of it
    bool m_isLeft;
};
} // namespace Verifier::SI
