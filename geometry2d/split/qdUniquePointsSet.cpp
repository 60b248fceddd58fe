/*
 * Merges points that nearly coincide by lowering each coordinate to a kept value. The constructor
 * first collects the kept x and y values, then passes each point through Unify, sorts the results
 * and drops repeats. Find and GetPointsInBox search by halves, so they depend on that order and on
 * the same IsBelow.
 */
#include "geometry2d/split/qdUniquePointsSet.h"

#include "foundation/Require.h"

#include <algorithm>
#include <tuple>

namespace cadcam
{
namespace
{
bool IsBelow(const qdTPoint2d<double>& a, const qdTPoint2d<double>& b)
{
    return std::tie(a.y, a.x) < std::tie(b.y, b.x);
}

/// Keeps the lowest of each run of values. A run ends by its distance from that, however closely the values follow.
std::vector<double> MakeUniqueValues(
    const std::vector<qdTPoint2d<double>>& points, double qdTPoint2d<double>::*coordinate, double tolerance)
{
    std::vector<double> values;
    values.reserve(points.size());
    std::ranges::transform(points, std::back_inserter(values), coordinate);
    std::ranges::sort(values);
    // With tolerance 1, the values 0, 0.6 and 1.2 leave 0 and 1.2: 0.6 joins 0, but 1.2 is too far
    // from 0.
    const auto isRepeated = [tolerance](double kept, double value) { return value - kept <= tolerance; };
    values.erase(std::unique(values.begin(), values.end(), isRepeated), values.end());
    return values;
}

double UnifyValue(double value, const std::vector<double>& values, double tolerance)
{
    // Only the nearest kept value at or below counts. With 0 and 1.2 kept and tolerance 1, 0.6
    // gives 0, while 1.1 throws although 1.2 is close.
    const auto above = std::ranges::upper_bound(values, value);
    misc::Require(above != values.begin() && value - *std::prev(above) <= tolerance,
        "cadcam::qdUniquePointsSet<double>::UnifyValue: not existing value in unique array");
    return *std::prev(above);
}
} // namespace

qdUniquePointsSet<double>::qdUniquePointsSet(const std::vector<Point>& points, double tolerance)
    : m_tolerance(tolerance),
      m_xValues(MakeUniqueValues(points, &Point::x, tolerance)),
      m_yValues(MakeUniqueValues(points, &Point::y, tolerance))
{
    m_points.reserve(points.size());
    for (const Point& point : points)
        m_points.push_back(Unify(point));
    std::ranges::sort(m_points, IsBelow);
    const auto repeated = std::ranges::unique(m_points);
    m_points.erase(repeated.begin(), repeated.end());
}

qdTPoint2d<double> qdUniquePointsSet<double>::Find(const Point& point) const
{
    const Point unified = Unify(point);
    // Both coordinates may be known without their pair being a point: after (0, 0) and (5, 5), a
    // search for (0, 5) fails here.
    misc::Require(std::ranges::binary_search(m_points, unified, IsBelow),
        "cadcam::qdUniquePointsSet<double>::Find: a point near the provided point doesn't appear in the set.");
    return unified;
}

std::vector<qdTPoint2d<double>> qdUniquePointsSet<double>::GetPointsInBox(const qd2dBoundingBox<double>& box) const
{
    // The range runs row by row and is bounded by x only in its first and last rows. For a box
    // from (0, 0) to (2, 2) it includes (5, 1), which isBetweenSides then removes.
    const auto first = std::ranges::lower_bound(m_points, box.GetBottomLeftCorner(), IsBelow);
    const auto last = std::ranges::upper_bound(m_points, box.GetTopRightCorner(), IsBelow);
    std::vector<Point> points;
    const auto isBetweenSides = [&box](const Point& p) { return box.GetMinX() <= p.x && p.x <= box.GetMaxX(); };
    if (first < last)
        std::copy_if(first, last, std::back_inserter(points), isBetweenSides);
    return points;
}

qdTPoint2d<double> qdUniquePointsSet<double>::Unify(const Point& point) const
{
    return {UnifyValue(point.x, m_xValues, m_tolerance), UnifyValue(point.y, m_yValues, m_tolerance)};
}
} // namespace cadcam
