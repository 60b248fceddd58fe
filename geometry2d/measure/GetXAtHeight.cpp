/*
 * Answers the ends directly, interpolates along a line, and for an arc solves the circle's
 * equation for x, taking the side of the centre on which the arc's middle lies.
 */
#include "geometry2d/measure/GetXAtHeight.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
double GetXAtHeight(const qd2dGeometry<double>& piece, double height)
{
    const qdTPoint2d<double> start = piece.GetStartPoint();
    const qdTPoint2d<double> end = piece.GetEndPoint();
    if (height == start.y)
        return start.x;
    if (height == end.y)
        return end.x;

    qd2dArcOrLineConstVisitor<double> kind;
    piece.AcceptVisitor(kind);
    if (kind.GetLine())
        return start.x + (height - start.y) / (end.y - start.y) * (end.x - start.x);

    const qd2dArc<double>& arc = *kind.GetArc();
    const qdTPoint2d<double>& center = arc.GetCenter();
    // Rounding can make the difference slightly negative at the circle's top or bottom; it then
    // counts as 0. Radius 5 and a height 3 above the centre give 4.
    const double aside = std::sqrt(std::max(0., std::pow(arc.GetRadius(), 2) - std::pow(height - center.y, 2)));
    return arc.GetMiddlePoint().x < center.x ? center.x - aside : center.x + aside;
}
} // namespace cadcam
