#include "tools/revolved/qdToolPartProfileValidation.h"

#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "tools/profiles/qdRevolvedProfileNormalization.h"
#include "tools/qdToolChecks.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{
using Point = qdTPoint2d<double>;

constexpr double kTolerance = 1e-12;

bool IsOnAxis(const Point& point)
{
    return std::abs(point.x) <= kTolerance;
}

/// Whether the segment meets the level line from the point to the axis.
bool CrossesLevelLine(const Point& from, const Point& a, const Point& b)
{
    const auto isBetween = [](double value, double end, double otherEnd)
    { return value >= std::min(end, otherEnd) - kTolerance && value <= std::max(end, otherEnd) + kTolerance; };
    const double rise = b.y - a.y;
    if (std::abs(from.x * rise) <= kTolerance)
        return false;
    const double x = a.x + (from.y - a.y) / rise * (b.x - a.x);
    return isBetween(from.y, a.y, b.y) && isBetween(x, a.x, b.x) && isBetween(x, 0, from.x);
}

template <class Iterator>
bool CrossesLevelLine(const Point& from, Iterator begin, Iterator end)
{
    const auto crosses = [&](const Point& a, const Point& b) { return CrossesLevelLine(from, a, b); };
    return std::adjacent_find(begin, end, crosses) != end;
}

/// The ends of an open profile are joined to the axis by level lines, which must not meet the rest of it.
void CheckLevelLinesThroughEnds(const std::vector<Point>& points)
{
    constexpr std::uint32_t kLineThroughFirstPoint = 2321;
    constexpr std::uint32_t kLineThroughLastPoint = 2322;
    if (points.size() < 4)
        return;

    // Points on the axis at either end belong to such lines already.
    const auto first = std::find_if_not(points.begin(), points.end() - 1, IsOnAxis);
    auto last = points.end() - 1;
    while (last != first && IsOnAxis(*last))
        --last;
    if (IsOnAxis(*first) || std::abs(first->y - last->y) <= kTolerance)
        return;

    CheckToolValue(!CrossesLevelLine(*first, first + 1, points.end()), kLineThroughFirstPoint);
    if (last - first > 2)
        CheckToolValue(!CrossesLevelLine(*last, first, last), kLineThroughLastPoint);
}

void CheckSelfIntersection(const qd2dContour<double>& profile, const qd2dPolyLine<double>& polygon)
{
    constexpr std::uint32_t kSelfIntersecting = 2324;
    if (!qdRevolvedProfileNormalization::IsSelfIntersecting(profile))
        return;
    if (!polygon.IsClosed())
        CheckLevelLinesThroughEnds(polygon.GetPoints());
    throw qdcadcamException(kSelfIntersecting);
}
} // namespace

void qdToolPartProfileValidation::Validate(const qd2dContour<double>& profile) const
{
    if (profile.IsEmpty())
        return;

    const auto polygon = qd2dGeometryPolygonizer<double>::Polygonize(profile, 0.01f);
    const auto& points = polygon.GetPoints();
    if (points.size() < 2)
        return;

    if (m_errors.negativeX)
    {
        const auto isRightOfAxis = [](const Point& point) { return point.x >= -1e-6; };
        CheckToolValue(std::all_of(points.begin(), points.end(), isRightOfAxis), m_errors.negativeX);
    }

    if (points.size() < 3)
        return;
    try
    {
        CheckSelfIntersection(profile, polygon);
    }
    catch (const qdcadcamException& failure)
    {
        throw qdcadcamException(m_errors.invalidContour, &failure);
    }
}
} // namespace cadcam
