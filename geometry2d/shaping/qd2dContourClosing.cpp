/*
 * Closes gaps by building new elements that end halfway across, instead of changing the old ones.
 * CloseContour hands its last and first element to JoinEnds, which reshapes both ends through
 * ReshapeEnds. An arc is refitted through its old middle, and anything that would collapse or lose
 * its form comes back empty, which makes JoinEnds refuse.
 */
#include "geometry2d/shaping/qd2dContourClosing.h"

#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dVectorAngles.h"
#include "geometry2d/shaping/qdArcCreation.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{
using Point = qdTPoint2d<double>;
using Element = qd2dContour<double>::Element;
using Arc = qd2dArc<double>;

constexpr double kSmallGap = 1e-6;

/// The arc moved so that it runs through its old middle from start to end. Empty when it would no longer look like
/// itself.
Element ReshapeArc(const Arc& arc, const Point& start, const Point& end)
{
    const Point middle = arc.GetMiddlePoint();
    if (start == end)
    {
        // Equal ends make a full circle, with the middle opposite the start: (0,0) and (2,0) give
        // center (1,0) and radius 1. An arc under 180 degrees would change too much for that.
        const double wholeTurn = arc.IsClockwise() ? -360 : 360;
        const Point center = (start + middle) / 2;
        return std::abs(arc.GetSweepAngle()) < 180 ? Element()
                                                   : misc::MakeAutoPointer<Arc>(center, Length(start - center),
                                                         GetPolarAngleDeg(start - center), wholeTurn, start, end);
    }
    const Element reshaped = CreateArcOrLineThroughThreePoints(start, middle, end);
    // A fit that misses the old middle, such as a straight line that ends before reaching it, is
    // rejected here.
    const bool isNear = reshaped && qdMinSquaredDistance::Calculate(middle, *reshaped) <= kSmallGap * kSmallGap;
    return isNear ? reshaped : Element();
}

/// Empty when that isn't possible.
Element ReshapeEnds(const qd2dGeometry<double>& geometry, const Point& start, const Point& end)
{
    qd2dArcOrLineConstVisitor<double> kind;
    geometry.AcceptVisitor(kind);
    if (kind.GetArc())
        return ReshapeArc(*kind.GetArc(), start, end);
    return start == end ? Element() : misc::MakeAutoPointer<qd2dLine<double>>(start, end);
}
} // namespace

bool JoinEnds(Element& first, Element& second, double tolerance)
{
    const Point end = first->GetEndPoint();
    const Point start = second->GetStartPoint();
    if (Length(start - end) > std::max(tolerance, kSmallGap))
        return false;

    const Point joint = (start + end) / 2;
    // A contour of one element passes the same object twice, so both of its ends have to move to
    // the joint at once.
    const bool isOneElement = &first == &second;
    const Element newFirst = ReshapeEnds(*first, isOneElement ? joint : first->GetStartPoint(), joint);
    const Element newSecond = isOneElement ? newFirst : ReshapeEnds(*second, joint, second->GetEndPoint());
    // Both replacements must exist before either is assigned; otherwise a failure would leave one
    // end moved.
    if (!newFirst || !newSecond)
        return false;
    first = newFirst;
    second = newSecond;
    return true;
}

void CloseContour(qd2dContour<double>& contour)
{
    const Point start = contour.GetStartPoint();
    const Point end = contour.GetEndPoint();
    auto& elements = contour.GetElements();
    // Tolerance 0 still joins gaps up to 1e-6. A gap of 0.5 gets a line.
    if (start != end && !JoinEnds(elements.back(), elements.front(), 0))
        contour.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(end, start));
}
} // namespace cadcam
