#include "qdVerifierCore/src/triangulation/PlaneSum.h"

#include <algorithm>
#include <cmath>
#include <functional>

namespace Verifier::Dual
{
namespace
{
using Triple = std::array<double, 3>;

double Dot(const Triple& a, const Triple& b)
{
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}
} // namespace

/// Minimizes the sum of squares in a box, with a weak pull to the middle of the points. Everything is told from there.
class MeetingPointSearch
{
public:
    MeetingPointSearch(const PlaneSum& planes, const Triple& middle, const Triple& low, const Triple& high)
        : m_low(low), m_high(high)
    {
        constexpr double kPull = 0.001;
        const auto& [xx, yy, zz, yz, zx, xy] = planes.m_squares;
        m_rows = {{{xx + kPull, xy, zx}, {xy, yy + kPull, yz}, {zx, yz, zz + kPull}}};
        for (int i = 0; i < 3; ++i)
            m_right[i] = planes.m_offsets[i] - Dot(m_rows[i], middle) + kPull * middle[i];
    }

    Triple Find()
    {
        constexpr double kNothing = 1e-9;
        if (std::ranges::all_of(m_right, [](double offset) { return std::abs(offset) < kNothing; }))
            return {}; // all planes meet in the middle, as those of flat faces do
        Search(m_rows, m_right);
        return m_best;
    }

private:
    using Rows = std::array<Triple, 3>;

    /// When the lowest place is outside the box, the lowest one inside lies on one of the sides that are in between.
    void Search(const Rows& rows, const Triple& right)
    {
        const Triple place = Solve(rows, right);
        bool isInside = true;
        for (int axis = 0; axis < 3; ++axis)
        {
            const double value = std::clamp(place[axis], m_low[axis], m_high[axis]);
            if (!(value < place[axis] || value > place[axis])) // also ends the search when it isn't a number
                continue;
            isInside = false;
            Rows fixedRows = rows;
            Triple fixedRight = right;
            for (int i = 0; i < 3; ++i)
            {
                fixedRight[i] -= rows[i][axis] * value;
                fixedRows[i][axis] = fixedRows[axis][i] = 0;
            }
            fixedRows[axis][axis] = 1;
            fixedRight[axis] = value;
            Search(fixedRows, fixedRight);
        }
        const double error =
            Dot(place, {Dot(m_rows[0], place), Dot(m_rows[1], place), Dot(m_rows[2], place)}) - 2 * Dot(place, m_right);
        if (isInside && error < m_leastError)
        {
            m_leastError = error;
            m_best = place;
        }
    }

    /// For symmetric rows that are positive definite.
    static Triple Solve(const Rows& a, const Triple& b)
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

    Triple m_low;
    Triple m_high;
    Rows m_rows;
    Triple m_right;
    Triple m_best{};
    double m_leastError = std::numeric_limits<double>::max();
};

void PlaneSum::Add(const Vector& point, const Vector& normal)
{
    const Triple n{normal.x, normal.y, normal.z};
    const Triple p{point.x, point.y, point.z};
    const double offset = Dot(n, p);
    for (int i = 0; i < 3; ++i)
    {
        m_squares[i] += n[i] * n[i];
        m_squares[3 + i] += n[(i + 1) % 3] * n[(i + 2) % 3];
        m_offsets[i] += n[i] * offset;
        m_points[i] += p[i];
    }
    ++m_pointCount;
}

void PlaneSum::Add(const PlaneSum& other)
{
    const auto add = [](auto& sum, const auto& more) { std::ranges::transform(sum, more, sum.begin(), std::plus()); };
    add(m_squares, other.m_squares);
    add(m_offsets, other.m_offsets);
    add(m_points, other.m_points);
    m_pointCount += other.m_pointCount;
}

PlaneSum::Vector PlaneSum::FindMeetingPoint(const AlignedBox& box) const
{
    Triple middle;
    Triple low;
    Triple high;
    const auto fill = [&](int i, double boxLow, double boxHigh)
    {
        middle[i] = std::clamp(m_points[i] / m_pointCount, boxLow, boxHigh);
        low[i] = boxLow - middle[i];
        high[i] = boxHigh - middle[i];
    };
    fill(0, box.min.x, box.max.x);
    fill(1, box.min.y, box.max.y);
    fill(2, box.min.z, box.max.z);
    const auto findFrom = [&]
    {
        const Triple way = MeetingPointSearch(*this, middle, low, high).Find();
        for (int i = 0; i < 3; ++i)
        {
            middle[i] += way[i];
            low[i] -= way[i];
            high[i] -= way[i];
        }
    };
    findFrom();
    findFrom(); // where the planes know better, hardly anything of the pull is left
    return {static_cast<float>(middle[0]), static_cast<float>(middle[1]), static_cast<float>(middle[2])};
}
} // namespace Verifier::Dual
