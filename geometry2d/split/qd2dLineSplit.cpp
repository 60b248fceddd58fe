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

/// Where a piece lies that doesn't cross the line. An end on the line doesn't tell, so the piece's middle does.
template <class T>
bool IsPieceRightOfLine(const qd2dLine<T>& line, const qd2dArc<T>& piece, const qdTPoint2d<T>& end)
{
    const qdTPoint2d<T> direction = line.GetEndPoint() - line.GetStartPoint();
    const bool isOnLine = std::abs(Cross(direction, end - line.GetStartPoint())) <= kOnIt * Length(direction);
    return IsPointRightOfLine(line, isOnLine ? piece.GetMiddlePoint() : end);
}

template <class T>
void SplitArcAtOnePoint(const qd2dArc<T>& arc, const qdTPoint2d<T>& crossing, const qd2dLine<T>& cut,
    qd2dContour<T>& left, qd2dContour<T>& right)
{
    const auto [before, after] = arc.SplitAt(arc.GetSweepTo(crossing), crossing);
    const bool startsRight = IsPieceRightOfLine(cut, before, arc.GetStartPoint());
    const bool endsRight = IsPieceRightOfLine(cut, after, arc.GetEndPoint());
    if (startsRight == endsRight)
        return AddToSide(arc, IsPointRightOfLine(cut, arc.GetCenter()), left, right);
    AddToSide(before, startsRight, left, right);
    AddToSide(after, endsRight, left, right);
}

template <class T>
void SplitCircleAtTwoPoints(const qd2dArc<T>& circle, const qdTPoint2d<T>& first, const qdTPoint2d<T>& second,
    const qd2dLine<T>& cut, qd2dContour<T>& left, qd2dContour<T>& right)
{
    const qd2dArc<T> there(circle.GetCenter(), first, second, circle.IsClockwise());
    const qd2dArc<T> back(circle.GetCenter(), second, first, circle.IsClockwise());
    const bool isRight = IsPointRightOfLine(cut, there.GetMiddlePoint());
    AddToSide(there, isRight, left, right);
    AddToSide(back, !isRight, left, right);
}

template <class T>
void SplitArcAtTwoPoints(const qd2dArc<T>& arc, qdTPoint2d<T> first, qdTPoint2d<T> second, const qd2dLine<T>& cut,
    qd2dContour<T>& left, qd2dContour<T>& right)
{
    if (std::abs(arc.GetSweepTo(second)) < std::abs(arc.GetSweepTo(first)))
        std::swap(first, second);
    const auto [start, rest] = arc.SplitAt(arc.GetSweepTo(first), first);
    const auto [middle, end] = rest.SplitAt(rest.GetSweepTo(second), second);
    const bool startsRight = IsPieceRightOfLine(cut, start, arc.GetStartPoint());
    AddToSide(start, startsRight, left, right);
    AddToSide(middle, !startsRight, left, right);
    AddToSide(end, startsRight, left, right);
}
} // namespace

template <class T>
bool IsPointRightOfLine(const qd2dLine<T>& line, const qdTPoint2d<T>& point)
{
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
        AddToSide(line, IsPointRightOfLine(cut, (start + end) * T(0.5)), left, right);
        return true;
    }
    const bool startsRight = IsPointRightOfLine(cut, start);
    AddToSide(qd2dLine<T>(start, crossing), startsRight, left, right);
    AddToSide(qd2dLine<T>(crossing, end), !startsRight, left, right);
    return true;
}

template <class T>
void SplitArcByLine(const qd2dArc<T>& arc, const qd2dLine<T>& cut, qd2dContour<T>& left, qd2dContour<T>& right)
{
    std::vector<qdTPoint2d<T>> crossings = IntersectArcWithSegment(arc, cut);
    std::erase_if(crossings, [&arc](const qdTPoint2d<T>& crossing) { return IsEnd(arc, crossing); });

    if (crossings.empty())
        AddToSide(arc, IsPointRightOfLine(cut, arc.GetMiddlePoint()), left, right);
    else if (crossings.size() == 1)
        SplitArcAtOnePoint(arc, crossings.front(), cut, left, right);
    else if (arc.IsFullCircle())
        SplitCircleAtTwoPoints(arc, crossings.front(), crossings.back(), cut, left, right);
    else
        SplitArcAtTwoPoints(arc, crossings.front(), crossings.back(), cut, left, right);
}

template <class T>
std::pair<typename qd2dContour<T>::Element, typename qd2dContour<T>::Element> SplitArcAtPoint(
    const qd2dArc<T>& arc, const qdTPoint2d<T>& point)
{
    constexpr T kSamePoint = Verifier::Math::Epsilon<T>();
    const qdTPoint2d<T> start = arc.GetStartPoint();
    const qdTPoint2d<T> end = arc.GetEndPoint();
    if (Length(point - start) <= kSamePoint || Length(point - end) <= kSamePoint || Length(start - end) <= kSamePoint)
        misc::ThrowException("Inner point is equal with start point or end point.");

    const auto [before, after] = arc.SplitAt(arc.GetSweepTo(point), point);
    return {misc::MakeAutoPointer<qd2dArc<T>>(before), misc::MakeAutoPointer<qd2dArc<T>>(after)};
}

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
