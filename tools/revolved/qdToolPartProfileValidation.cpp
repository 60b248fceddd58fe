/*
 * Checks a part's contour on a polygon made from it, first against the axis and then for
 * crossings. The axis error is thrown as it is, while whatever the crossing check finds is thrown
 * inside invalidContour. Empty profiles and those with fewer than two points pass.
 */
#include "tools/revolved/qdToolPartProfileValidation.h"

#include "geometry2d/intersect/qd2dSegmentIntersections.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "tools/EnteredTolerance.h"
#include "tools/profiles/qdRevolvedProfileNormalization.h"
#include "tools/qdToolChecks.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace cadcam
{
namespace
{
using Point = qdTPoint2d<double>;

bool IsOnAxis(const Point& point)
{
    return std::abs(point.x) <= kRounding;
}

bool CrossesLevelLine(const Point& from, std::span<const Point> rest)
{
    return DoPolylinesIntersect(
        qd2dPolyLine<double>({from, {0, from.y}}), qd2dPolyLine<double>({rest.begin(), rest.end()}));
}

/// The ends of an open profile are joined to the axis by level lines, which must not meet the rest of it.
void CheckLevelLinesThroughEnds(const std::vector<Point>& points)
{
    if (points.size() < 4)
        return;

    // Points on the axis at either end belong to such lines already.
    const auto first = std::find_if_not(points.begin(), points.end() - 1, IsOnAxis);
    auto last = points.end() - 1;
    while (last != first && IsOnAxis(*last))
        --last;
    // When only the last point is off the axis, first and last coincide and end here; ends at
    // equal height share one level line.
    if (IsOnAxis(*first) || std::abs(first->y - last->y) <= kRounding)
        return;

    // The end itself is left out, as its level line starts there. For (5, 2), (8, 0), (3, 0), (3,
    // 4) the line from (5, 2) to (0, 2) meets the last segment at (3, 2).
    CheckToolValue(!CrossesLevelLine(*first, {first + 1, points.end()}), Error::LineThroughFirstPoint);
    if (last - first > 2)
        CheckToolValue(!CrossesLevelLine(*last, {first, last}), Error::LineThroughLastPoint);
}

void CheckSelfIntersection(const qd2dContour<double>& profile, const qd2dPolyLine<double>& polygon)
{
    if (!qdRevolvedProfileNormalization::IsSelfIntersecting(profile))
        return;
    // The profile is known to be bad by now; this only looks for a more exact error before the
    // general one.
    if (!polygon.IsClosed())
        CheckLevelLinesThroughEnds(polygon.GetPoints());
    throw qdcadcamException(Error::SelfIntersectingProfile);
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

    // Error 0 switches the axis check off, as for shafts.
    if (m_errors.negativeX)
    {
        const auto isRightOfAxis = [](const Point& point) { return point.x >= -GetEnteredTolerance(); };
        CheckToolValue(std::all_of(points.begin(), points.end(), isRightOfAxis), m_errors.negativeX);
    }

    if (points.size() >= 3)
        CheckTool(m_errors.invalidContour, [&] { CheckSelfIntersection(profile, polygon); });
}
} // namespace cadcam
