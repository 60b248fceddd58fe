#include "geometry2d/split/qdUniquePointsSet.h"

#include "foundation/qdException.h"

#include <algorithm>
#include <tuple>

namespace cadcam
{
namespace
{
template <class T>
bool IsBelow(const qdTPoint2d<T>& a, const qdTPoint2d<T>& b)
{
    return std::tie(a.y, a.x) < std::tie(b.y, b.x);
}

/// Keeps the lowest of each run of values. A run ends by its distance from that, however closely the values follow.
template <class T>
std::vector<T> MakeUniqueValues(const std::vector<qdTPoint2d<T>>& points, T qdTPoint2d<T>::*coordinate, T tolerance)
{
    std::vector<T> values;
    values.reserve(points.size());
    std::ranges::transform(points, std::back_inserter(values), coordinate);
    std::ranges::sort(values);
    const auto isRepeated = [tolerance](T kept, T value) { return value - kept <= tolerance; };
    values.erase(std::unique(values.begin(), values.end(), isRepeated), values.end());
    return values;
}

template <class T>
T UnifyValue(T value, const std::vector<T>& values, T tolerance)
{
    const auto above = std::ranges::upper_bound(values, value);
    if (above == values.begin() || !(value - *std::prev(above) <= tolerance))
        misc::ThrowException("cadcam::qdUniquePointsSet<double>::UnifyValue: not existing value in unique array");
    return *std::prev(above);
}
} // namespace

template <class T>
qdUniquePointsSet<T>::qdUniquePointsSet(const std::vector<Point>& points, T tolerance)
    : m_tolerance(tolerance),
      m_xValues(MakeUniqueValues(points, &Point::x, tolerance)),
      m_yValues(MakeUniqueValues(points, &Point::y, tolerance))
{
    m_points.reserve(points.size());
    for (const Point& point : points)
        m_points.push_back(Unify(point));
    std::ranges::sort(m_points, IsBelow<T>);
    const auto repeated = std::ranges::unique(m_points);
    m_points.erase(repeated.begin(), repeated.end());
}

template <class T>
qdTPoint2d<T> qdUniquePointsSet<T>::Find(const Point& point) const
{
    const Point unified = Unify(point);
    if (!std::ranges::binary_search(m_points, unified, IsBelow<T>))
        misc::ThrowException(
            "cadcam::qdUniquePointsSet<double>::Find: a point near the provided point doesn't appear in the set.");
    return unified;
}

template <class T>
std::vector<qdTPoint2d<T>> qdUniquePointsSet<T>::GetPointsInBox(const qd2dBoundingBox<T>& box) const
{
    const auto first = std::ranges::lower_bound(m_points, box.GetBottomLeftCorner(), IsBelow<T>);
    const auto last = std::ranges::upper_bound(m_points, box.GetTopRightCorner(), IsBelow<T>);
    std::vector<Point> points;
    const auto isBetweenSides = [&box](const Point& p) { return box.GetMinX() <= p.x && p.x <= box.GetMaxX(); };
    if (first < last)
        std::copy_if(first, last, std::back_inserter(points), isBetweenSides);
    return points;
}

template <class T>
qdTPoint2d<T> qdUniquePointsSet<T>::Unify(const Point& point) const
{
    return {UnifyValue(point.x, m_xValues, m_tolerance), UnifyValue(point.y, m_yValues, m_tolerance)};
}

template class qdUniquePointsSet<double>;
} // namespace cadcam
