#include "qdVerifierCore/src/triangulation/PlaneSum.h"

#include <algorithm>
#include <cmath>

namespace Verifier::Dual
{
/// Minimizes the sum of squares in a box, with a weak pull to the middle of the points. Everything is told from there.
class MeetingPointSearch
{
public:
    using Exact = PlaneSum::Exact;

    MeetingPointSearch(const PlaneSum& planes, const Exact& middle, const Exact& low, const Exact& high)
        : m_low(low), m_high(high), m_rows(planes.m_rows)
    {
        constexpr double kPull = 0.001;
        for (int i = 0; i < 3; ++i)
        {
            m_rows[i][i] += kPull;
            m_right[i] = planes.m_offsets[i] - Dot(m_rows[i], middle) + kPull * middle[i];
        }
    }

    Exact Find()
    {
        constexpr double kNothing = 1e-9;
        if (std::max({std::abs(m_right.x), std::abs(m_right.y), std::abs(m_right.z)}) < kNothing)
            return {}; // all planes meet in the middle, as those of flat faces do
        Search(m_rows, m_right);
        return m_best;
    }

private:
    using Rows = std::array<Exact, 3>;

    /// When the lowest place is outside the box, the lowest one inside lies on one of the sides that are in between.
    void Search(const Rows& rows, const Exact& right)
    {
        const Exact place = Solve(rows, right);
        bool isInside = true;
        for (int axis = 0; axis < 3; ++axis)
        {
            const double value = std::clamp(place[axis], m_low[axis], m_high[axis]);
            if (!(value < place[axis] || value > place[axis])) // also ends the search when it isn't a number
                continue;
            isInside = false;
            Rows fixedRows = rows;
            Exact fixedRight = right;
            for (int i = 0; i < 3; ++i)
            {
                fixedRight[i] -= rows[i][axis] * value;
                fixedRows[i][axis] = fixedRows[axis][i] = 0;
            }
            fixedRows[axis][axis] = 1;
            fixedRight[axis] = value;
            Search(fixedRows, fixedRight);
        }
        const Exact there{Dot(m_rows[0], place), Dot(m_rows[1], place), Dot(m_rows[2], place)};
        const double error = Dot(place, there) - 2 * Dot(place, m_right);
        if (isInside && error < m_leastError)
        {
            m_leastError = error;
            m_best = place;
        }
    }

    /// For symmetric rows that are positive definite.
    static Exact Solve(const Rows& a, const Exact& b)
    {
        const double l10 = a[1][0] / a[0][0];
        const double l20 = a[2][0] / a[0][0];
        const double d1 = a[1][1] - l10 * a[1][0];
        const double l21 = (a[2][1] - l20 * a[1][0]) / d1;
        const double d2 = a[2][2] - l20 * a[2][0] - l21 * l21 * d1;
        const double y1 = b[1] - l10 * b[0];
        const double z = (b[2] - l20 * b[0] - l21 * y1) / d2;
        const double y = y1 / d1 - l21 * z;
        return {b[0] / a[0][0] - l10 * y - l20 * z, y, z};
    }

    Exact m_low;
    Exact m_high;
    Rows m_rows;
    Exact m_right;
    Exact m_best{};
    double m_leastError = std::numeric_limits<double>::max();
};

void PlaneSum::Add(const Vector& point, const Vector& normal)
{
    const Exact direction(normal);
    const Exact place(point);
    for (int i = 0; i < 3; ++i)
        m_rows[i] += direction * direction[i];
    m_offsets += direction * Dot(direction, place);
    m_points += place;
    ++m_pointCount;
}

void PlaneSum::Add(const PlaneSum& other)
{
    for (int i = 0; i < 3; ++i)
        m_rows[i] += other.m_rows[i];
    m_offsets += other.m_offsets;
    m_points += other.m_points;
    m_pointCount += other.m_pointCount;
}

PlaneSum::Vector PlaneSum::FindMeetingPoint(const AlignedBox& box) const
{
    const Exact low(box.min);
    const Exact high(box.max);
    Exact middle = Maximum(Minimum(m_points / m_pointCount, high), low);
    for (int i = 0; i < 2; ++i) // where the planes know better, hardly anything of the pull is left
        middle += MeetingPointSearch(*this, middle, low - middle, high - middle).Find();
    return Vector(middle);
}
} // namespace Verifier::Dual
