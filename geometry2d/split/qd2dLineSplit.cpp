/*
 * Decides on which side of a directed segment a line or arc lies, cutting it first where it
 * crosses the segment. Sides come from the sign of a cross product against the endless line
 * through the segment, while crossings are sought on the segment itself; a line passing beyond its
 * ends therefore stays whole. The pieces are appended to the caller's contours. SplitArcAtPoint
 * stands apart: it cuts an arc at a given point and returns both pieces.
 */
#include "geometry2d/split/qd2dLineSplit.h"

#include "foundation/qdException.h"
#include "geometry2d/intersect/qd2dArcSegmentIntersection.h"
#include "geometry2d/intersect/qd2dSegmentIntersections.h"
#include "qdverifiermath/qdvReal.h"

#include <cmath>

namespace cadcam
{
namespace
{
/// Closer than this to an end of the element, or to the line, a point lies on it.
constexpr double kOnIt = 1e-6;

template <class T>
bool IsEnd(const qd2dGeometry<T>& geometry, const qdTPoint2d<T>& point)
{
    return Length(point - geometry.GetStartPoint()) <= kOnIt || Length(point - geometry.GetEndPoint()) <= kOnIt;
}

template <class Kind, class T>
void AddToSide(const Kind& piece, bool isRight, qd2dContour<T>& left, qd2dContour<T>& right)
{
    (isRight ? right : left).AddGeometry(misc::MakeAutoPointer<Kind>(piece));
}
} // namespace

template <class T>
bool IsPointRightOfLine(const qd2dLine<T>& line, const qdTPoint2d<T>& point)
{
    // For a line from (0, 0) to (10, 0) and the point (5, -1) the product is 5 * 0 - (-1) * 10 =
    // 10, so the point is on the right.
    return Cross(point - line.GetStartPoint(), line.GetEndPoint() - line.GetStartPoint()) > 0;
}

template <class T>
bool SplitLineByLine(const qd2dLine<T>& line, const qd2dLine<T>& cut, qd2dContour<T>& left, qd2dContour<T>& right)
{
    const auto [relation, crossing] = Intersect2dSegments(line, cut);
    if (relation == qd2dSegmentRelation::OnOneLine)
        return false;

    const qdTPoint2d<T> start = line.GetStartPoint();
    const qdTPoint2d<T> end = line.GetEndPoint();
    if (relation == qd2dSegmentRelation::Apart || IsEnd(line, crossing))
    {
        // The middle decides, because an end may lie on the cut and give no clear sign.
        AddToSide(line, IsPointRightOfLine(cut, (start + end) * T(0.5)), left, right);
        return true;
    }
    // The farther end tells the sides, as the other one may lie on the cut.
    const bool startsRight = Length(start - crossing) > Length(end - crossing) ? IsPointRightOfLine(cut, start)
                                                                               : !IsPointRightOfLine(cut, end);
    AddToSide(qd2dLine<T>(start, crossing), startsRight, left, right);
    AddToSide(qd2dLine<T>(crossing, end), !startsRight, left, right);
    return true;
}

template <class T>
void SplitArcByLine(const qd2dArc<T>& arc, const qd2dLine<T>& cut, qd2dContour<T>& left, qd2dContour<T>& right)
{
    std::vector<qdTPoint2d<T>> crossings = IntersectArcWithSegment(arc, cut);
    // A crossing at an end would split off a piece of almost no length.
    std::erase_if(crossings, [&arc](const qdTPoint2d<T>& crossing) { return IsEnd(arc, crossing); });
    // Ordered from the start of the arc, whichever way it turns, so that each crossing falls
    // within the last piece of the loop below.
    std::ranges::sort(
        crossings, {}, [&arc](const qdTPoint2d<T>& crossing) { return std::abs(arc.GetSweepTo(crossing)); });
    std::vector<qd2dArc<T>> pieces{arc};
    for (const qdTPoint2d<T>& crossing : crossings)
    {
        // The sweep is measured from the start of the remaining piece, not of the arc. With
        // crossings at 37 and 143 degrees on an arc from 0 to 180, the second cut comes after 106
        // degrees of the piece that starts at 37.
        const auto [before, after] = pieces.back().SplitAt(pieces.back().GetSweepTo(crossing), crossing);
        pieces.back() = before;
        pieces.push_back(after);
    }
    const auto isRight = [&cut](const qd2dArc<T>& piece) { return IsPointRightOfLine(cut, piece.GetMiddlePoint()); };
    if (pieces.size() == 2 && isRight(pieces.front()) == isRight(pieces.back())) // it only touches the cut
        return AddToSide(arc, isRight(pieces.front()), left, right);
    for (const qd2dArc<T>& piece : pieces)
        AddToSide(piece, isRight(piece), left, right);
}

template <class T>
std::pair<typename qd2dContour<T>::Element, typename qd2dContour<T>::Element> SplitArcAtPoint(
    const qd2dArc<T>& arc, const qdTPoint2d<T>& point)
{
    constexpr T kSamePoint = Verifier::Math::Epsilon<T>();
    const qdTPoint2d<T> start = arc.GetStartPoint();
    const qdTPoint2d<T> end = arc.GetEndPoint();
    // Equal ends are refused too, so a full circle can't be cut here.
    if (Length(point - start) <= kSamePoint || Length(point - end) <= kSamePoint || Length(start - end) <= kSamePoint)
        misc::ThrowException("Inner point is equal with start point or end point.");

    const auto [before, after] = arc.SplitAt(arc.GetSweepTo(point), point);
    return {misc::MakeAutoPointer<qd2dArc<T>>(before), misc::MakeAutoPointer<qd2dArc<T>>(after)};
}

// The header holds just the declarations, so other files can link to the float and double versions
// and no others.
template bool IsPointRightOfLine(const qd2dLine<float>&, const qdTPoint2d<float>&);
template bool IsPointRightOfLine(const qd2dLine<double>&, const qdTPoint2d<double>&);
template bool SplitLineByLine(const qd2dLine<float>&, const qd2dLine<float>&, qd2dContour<float>&, qd2dContour<float>&);
template bool SplitLineByLine(
    const qd2dLine<double>&, const qd2dLine<double>&, qd2dContour<double>&, qd2dContour<double>&);
template void SplitArcByLine(const qd2dArc<float>&, const qd2dLine<float>&, qd2dContour<float>&, qd2dContour<float>&);
template void SplitArcByLine(
    const qd2dArc<double>&, const qd2dLine<double>&, qd2dContour<double>&, qd2dContour<double>&);
template std::pair<qd2dContour<float>::Element, qd2dContour<float>::Element> SplitArcAtPoint(
    const qd2dArc<float>&, const qdTPoint2d<float>&);
template std::pair<qd2dContour<double>::Element, qd2dContour<double>::Element> SplitArcAtPoint(
    const qd2dArc<double>&, const qdTPoint2d<double>&);
} // namespace cadcam
