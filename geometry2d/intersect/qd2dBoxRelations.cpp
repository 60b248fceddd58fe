/*
 * Tells how two bounding boxes meet, and whether two polylines overlap. Boxes are compared one
 * axis at a time, and the results for x and y together give the kind of contact.
 * ArePolyLinesOverlapping uses the box test to rule out distant pairs before it turns to the
 * polylines themselves.
 */
#include "geometry2d/intersect/qd2dBoxRelations.h"

#include "geometry2d/intersect/qd2dPointLocation.h"
#include "geometry2d/intersect/qd2dSegmentIntersections.h"
#include "qdverifiermath/Rounding.h"

#include <algorithm>

namespace cadcam
{
namespace
{
enum class RangesMeet
{
    Nowhere,
    AtOneValue,
    InAnInterval
};

/// Ranges that can't be compared count as meeting.
template <class T>
RangesMeet Meet(T minimum1, T maximum1, T minimum2, T maximum2)
{
    // The shared part runs from the larger minimum to the smaller maximum: [0, 2] and [2, 5] give
    // 2 and 2, one value. A range without width inside another one also meets it at one value.
    const T low = std::max(minimum1, minimum2);
    const T high = std::min(maximum1, maximum2);
    return low > high ? RangesMeet::Nowhere : low == high ? RangesMeet::AtOneValue : RangesMeet::InAnInterval;
}
} // namespace

template <class T>
BoxesIntersectionType GetBoxesIntersectionType(const qd2dBoundingBox<T>& first, const qd2dBoundingBox<T>& second)
{
    const RangesMeet x = Meet(first.GetMinX(), first.GetMaxX(), second.GetMinX(), second.GetMaxX());
    const RangesMeet y = Meet(first.GetMinY(), first.GetMaxY(), second.GetMinY(), second.GetMaxY());
    if (x == RangesMeet::Nowhere || y == RangesMeet::Nowhere)
        return BoxesDisjoint;
    // Neither axis is apart here, so different results mean one shared value on one axis and an
    // interval on the other, which is an edge.
    if (x != y)
        return BoxesTouchAlongEdge;
    return x == RangesMeet::AtOneValue ? BoxesTouchAtPoint : BoxesOverlap;
}

template <class T>
bool AreBoxesOverlapping(
    const qd2dBoundingBox<T>& first, const qd2dBoundingBox<T>& second, std::type_identity_t<T> tolerance)
{
    // Looks for a gap on either axis. With a tolerance of 0.5, a box that ends at 2 overlaps one
    // that starts at 2.5, but not one that starts at 2.6.
    return !(second.GetMinX() - tolerance > first.GetMaxX() || second.GetMinY() - tolerance > first.GetMaxY() ||
             first.GetMinX() - tolerance > second.GetMaxX() || first.GetMinY() - tolerance > second.GetMaxY());
}

bool ArePolyLinesOverlapping(const qd2dPolyLine<double>& first, const qd2dPolyLine<double>& second)
{
    if (first.GetPoints().empty() || second.GetPoints().empty() ||
        !AreBoxesOverlapping(first.GetBoundingBox(), second.GetBoundingBox(), 0))
        return false;
    // A polyline that lies wholly within the other crosses none of its lines, so a start point is
    // looked up each way before the lines are compared.
    return GetPointLocation(first.GetStartPoint(), second, kRounding) == qd2dLocation::Inside ||
           GetPointLocation(second.GetStartPoint(), first, kRounding) == qd2dLocation::Inside ||
           DoPolylinesIntersect(first, second);
}

template BoxesIntersectionType GetBoxesIntersectionType(const qd2dBoundingBox<float>&, const qd2dBoundingBox<float>&);
template BoxesIntersectionType GetBoxesIntersectionType(const qd2dBoundingBox<double>&, const qd2dBoundingBox<double>&);
template bool AreBoxesOverlapping(const qd2dBoundingBox<float>&, const qd2dBoundingBox<float>&, float);
template bool AreBoxesOverlapping(const qd2dBoundingBox<double>&, const qd2dBoundingBox<double>&, double);
} // namespace cadcam
