/*
 * Tells whether a point lies outside, inside or on the edge of a polygon or box, and whether one
 * polygon lies within another. For polygons it walks the edges, stops at the first one that holds
 * the point and otherwise counts how often a ray to the right crosses them. Containment looks at
 * one vertex of the inner polygon and leaves the rest to IsSomePartOfPolylineOutside, which cuts
 * the edges into pieces and comes back here with the middle of each.
 */
#include "geometry2d/intersect/qd2dPointLocation.h"

#include "foundation/Require.h"
#include "geometry2d/intersect/qd2dSegmentIntersections.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "qdVerifierGeom/GetTurn.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{
template <class T>
bool IsOnSegment(const qdTPoint2d<T>& point, const qdTPoint2d<T>& a, const qdTPoint2d<T>& b, T tolerance)
{
    // For flat edges the x range alone decides, which works only because GetPointLocation has
    // already skipped edges too far above or below.
    if (std::abs(a.y - b.y) <= tolerance)
        return point.x + tolerance >= std::min(a.x, b.x) && std::max(a.x, b.x) + tolerance >= point.x;
    return qdMinSquaredDistance::CalculateToSegment(point, a, b).squaredDistance <= tolerance * tolerance;
}

/// Whether a ray to the right crosses the segment. Of a vertex at its height only the segment below counts.
template <class T>
bool CrossesRightRay(const qdTPoint2d<T>& point, const qdTPoint2d<T>& a, const qdTPoint2d<T>& b)
{
    const auto& [lower, upper] = a.y > b.y ? std::pair(b, a) : std::pair(a, b);
    using ExactPoint = qdTPoint2d<double>;
    // With edges from (4,0) to (4,2) and on to (4,5), a point at (1,2) counts the first only. Flat
    // edges never count.
    return lower.y < point.y && point.y <= upper.y &&
           Verifier::geom::GetTurn(ExactPoint(lower), ExactPoint(upper), ExactPoint(point)) > 0;
}

[[noreturn]] void ThrowBadPolygon(const char* text)
{
    misc::ThrowException(
        (std::string("`anonymous-namespace'::IsPolygonInsidePolygonCalculate: IsPolygonInsidePolygon: ") + text)
            .c_str());
}
} // namespace

template <class T>
qd2dLocation GetPointLocation(
    const qdTPoint2d<T>& point, const qd2dPolyLine<T>& polygon, std::type_identity_t<T> tolerance)
{
    misc::Require(polygon.IsClosed(), "`anonymous-namespace'::GetPointLocationCalculate: Open polylines not supported");

    bool isInside = false;
    const auto& points = polygon.GetPoints();
    // The first round pairs the first point with itself; an edge without height can't change the
    // parity.
    for (std::size_t i = 0; i < points.size(); ++i)
    {
        const auto& a = points[i > 0 ? i - 1 : 0]; // a single point is a boundary, too
        const auto& b = points[i];
        if (std::max(a.y, b.y) < point.y - tolerance || std::min(a.y, b.y) > point.y + tolerance)
            continue;
        if (IsOnSegment<T>(point, a, b, tolerance))
            return qd2dLocation::OnBoundary;
        isInside ^= CrossesRightRay(point, a, b);
    }
    return isInside ? qd2dLocation::Inside : qd2dLocation::Outside;
}

template <class T>
qd2dLocation GetPointLocation(
    const qdTPoint2d<T>& point, const qd2dBoundingBox<T>& box, std::type_identity_t<T> tolerance)
{
    // Distance to the nearest side, negative outside: in a box from (0,0) to (10,4), the point
    // (3,1) gives 1 and (3,4.05) gives -0.05, which is still boundary at a tolerance of 0.1.
    const T depth =
        std::min({point.x - box.GetMinX(), box.GetMaxX() - point.x, point.y - box.GetMinY(), box.GetMaxY() - point.y});
    if (depth < -tolerance)
        return qd2dLocation::Outside;
    return depth > tolerance ? qd2dLocation::Inside : qd2dLocation::OnBoundary;
}

bool IsPolygonInsidePolygon(const qd2dPolyLine<double>& outer, const qd2dPolyLine<double>& inner)
{
    const auto& outerPoints = outer.GetPoints();
    const auto& innerPoints = inner.GetPoints();
    // Comes first, so two empty polygons give false instead of throwing.
    if (outerPoints.empty())
        return false;
    if (innerPoints.empty())
        ThrowBadPolygon("empty inner polygon isn't supported.");
    if (!outer.IsClosed())
        ThrowBadPolygon("provided outer polygon is open.");
    if (outerPoints.size() == 1)
        return outerPoints == innerPoints;

    // One vertex inside isn't enough: an edge can leave a concave outer polygon and return, even
    // if all vertices lie inside.
    return GetPointLocation(innerPoints.front(), outer, 0) != qd2dLocation::Outside &&
           !IsSomePartOfPolylineOutside(inner, outer);
}

template qd2dLocation GetPointLocation(const qdTPoint2d<float>&, const qd2dPolyLine<float>&, float);
template qd2dLocation GetPointLocation(const qdTPoint2d<double>&, const qd2dPolyLine<double>&, double);
template qd2dLocation GetPointLocation(const qdTPoint2d<float>&, const qd2dBoundingBox<float>&, float);
template qd2dLocation GetPointLocation(const qdTPoint2d<double>&, const qd2dBoundingBox<double>&, double);
} // namespace cadcam
