/*
 * Turns a closed polyline into a contour whose chosen corners are replaced by tangent arcs. The
 * arcs are all made first, one slot per corner with an empty slot for a sharp one, because each
 * straight piece needs the end of one arc and the start of the next. A second pass then lays arcs
 * and lines down in the polyline's own order.
 */
#include "tools/turning/outlines/SmoothPolylineCorners.h"

#include "foundation/qdException.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "qdverifiermath/Normalize.h"
#include "qdverifiermath/Rounding.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{
using Point = qdTPoint2d<double>;
using Arc = misc::qdAutoPointer<qd2dArc<double>>;

/// The arc that runs from the side before the corner to the side after it.
Arc RoundCorner(const Point& before, const Point& corner, const Point& after, double radius)
{
    const Point backward = Normalize(before - corner);
    const Point forward = Normalize(after - corner);
    // The cross product is the sine of the angle between the sides. It vanishes when they run
    // straight on or double back, and no arc fits either.
    if (std::abs(Cross(backward, forward)) <= kRounding)
        misc::ThrowException("Polyline2dCornerSmoother::Build: Unexpected arc found.");

    const Point bisector = Normalize(backward + forward);
    const double sine = Cross(bisector, backward);
    // With h as half the corner's angle, the center is radius / sin(h) away and the arc's ends
    // radius / tan(h). A right angle with radius 1 gives 1.414 and 1.
    const double toCenter = radius / std::abs(sine);
    const double toEnds = toCenter * Dot(bisector, backward);
    return misc::MakeAutoPointer<qd2dArc<double>>(
        corner + bisector * toCenter, corner + backward * toEnds, corner + forward * toEnds, sine < 0);
}

void CheckPolyLine(const std::vector<Point>& points)
{
    if (points.size() < 3)
        misc::ThrowException("Polyline2dCornerSmoother::CreateArcs: Unexpected input polyline's points count.");
    if (points.front() != points.back())
        misc::ThrowException("Polyline2dCornerSmoother::CreateArcs: Input polyline is not closed.");
}
} // namespace

qd2dContour<double> SmoothPolylineCorners(
    const qd2dPolyLine<double>& polyLine, double radius, const std::vector<std::size_t>& corners)
{
    // This comes before the checks, so they apply only when there is something to round.
    if (std::abs(radius) <= kRounding)
        return CreateContourFromPoints(polyLine);
    const std::vector<Point>& points = polyLine.GetPoints();
    CheckPolyLine(points);

    // The last point repeats the first and is no corner of its own: a square has 5 points and 4
    // corners. Index 4 would match nothing and be ignored.
    const std::size_t count = points.size() - 1;
    std::vector<Arc> arcs(count);
    for (std::size_t i = 0; i < count; ++i)
        if (corners.empty() || std::ranges::count(corners, i))
            arcs[i] = RoundCorner(points[i ? i - 1 : count - 1], points[i], points[i + 1], radius);

    qd2dContour<double> contour;
    for (std::size_t i = 0; i < count; ++i)
    {
        if (arcs[i])
            contour.AddGeometry(arcs[i]);
        const Arc& next = arcs[(i + 1) % count];
        const Point start = arcs[i] ? arcs[i]->GetEndPoint() : points[i];
        const Point end = next ? next->GetStartPoint() : points[i + 1];
        // Arcs that use up a whole side meet directly, as on a side of 2 with radius 1, and need
        // no line.
        if (Length(end - start) > kRounding)
            contour.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(start, end));
    }
    return contour;
}
} // namespace cadcam
