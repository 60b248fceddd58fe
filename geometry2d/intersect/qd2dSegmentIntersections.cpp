/*
 * Tests whether segments and polylines meet, computes where, and finds out whether some piece of a
 * polyline lies inside or outside a polygon. DoSegmentsIntersect is the base of the yes-or-no
 * tests and also picks the segments for which GetLinePolylineIntersectionParameters computes a
 * parameter, 0 being the start of the line and 1 its end. IsSomePieceIn collects these parameters,
 * sorts them and hands the middle of each piece to GetPointLocation. The functions that fill a
 * parameter list append to it, so callers may put in values of their own first.
 */
#include "geometry2d/intersect/qd2dSegmentIntersections.h"

#include "foundation/Require.h"
#include "geometry2d/intersect/qd2dBoxRelations.h"
#include "geometry2d/intersect/qd2dPointLocation.h"
#include "geometry2d/measure/qdGeometryEvaluator.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/measure/qdScaleCalculator.h"
#include "qdVerifierGeom/GetTurn.h"
#include "qdVerifierGeom/WMAdapter.h"
#include "qdverifiermath/Rounding.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace cadcam
{
namespace
{
template <class T>
using Point = qdTPoint2d<T>;

// By distance, not by turn, so it also works for segments whose ends coincide.
template <class T>
bool IsOnSegment(const Point<T>& point, const Point<T>& start, const Point<T>& end)
{
    return qdMinSquaredDistance::CalculateToSegment(point, start, end).squaredDistance < kSamePointSquared<T>;
}

template <class T>
bool IsPointOnPolyline(const Point<T>& point, const qd2dPolyLine<T>& polyLine)
{
    return !polyLine.GetPoints().empty() &&
           qdMinSquaredDistance::CalculateToGeometry(point, polyLine).squaredDistance < kSamePointSquared<T>;
}

/// Cuts the line where it meets the polygon and asks for the middle of each piece.
bool IsSomePieceIn(const qd2dLine<double>& line, const qd2dPolyLine<double>& polygon, qd2dLocation location)
{
    constexpr double kTolerance = 1e-11;
    // Both ends of the line are cuts as well; without them the outer pieces would be missed, and a
    // line that meets nothing would have no piece at all.
    std::vector<double> parameters{0, 1};
    GetLinePolylineIntersectionParameters(line, polygon, parameters);
    // An edge that lies on the line gives only one parameter, the middle of the overlap. For an
    // edge from 2 to 5 on a line from 0 to 10 that is 0.35; its vertices add 0.2 and 0.5, where
    // the overlap really begins and ends.
    AppendVerticesOnLine(line, polygon, parameters);
    // A NaN would break the ordering that the sort below relies on.
    misc::Require(std::ranges::none_of(parameters, [](double parameter) { return std::isnan(parameter); }),
        "`anonymous-namespace'::IsSomeOfDisjointSegmentsIn: Intersection parameters must be sorted!");

    std::ranges::sort(parameters);
    const Point<double> start = line.GetStartPoint();
    const Point<double> direction = line.GetEndPoint() - start;
    // No piece crosses the boundary between two cuts, so its middle speaks for all of it: cuts at
    // 0, 0.5 and 1 ask at 0.25 and 0.75.
    const auto isPieceThere = [&](double from, double to)
    { return GetPointLocation(start + direction * ((from + to) / 2), polygon, kTolerance) == location; };
    return std::ranges::adjacent_find(parameters, isPieceThere) != parameters.end();
}

bool IsSomePieceIn(const qd2dPolyLine<double>& polyLine, const qd2dPolyLine<double>& polygon, qd2dLocation location)
{
    const auto isPieceThere = [&](const qd2dLine<double>& line) { return IsSomePieceIn(line, polygon, location); };
    return std::any_of(polyLine.BeginLines(), polyLine.EndLines(), isPieceThere);
}
} // namespace

template <class T>
bool DoSegmentsIntersect(const Point<T>& a0, const Point<T>& a1, const Point<T>& b0, const Point<T>& b1)
{
    const auto isFinite = [](const Point<T>& point) { return std::isfinite(point.x) && std::isfinite(point.y); };
    // The box test is more than a shortcut. For segments on one line all turns are 0, and only the
    // boxes tell (0,0)-(1,1) from (2,2)-(3,3).
    if (!AreBoxesOverlapping(qd2dBoundingBox<T>(a0, a1), qd2dBoundingBox<T>(b0, b1), 0) ||
        !std::ranges::all_of(std::array{a0, a1, b0, b1}, isFinite))
        return false;
    // Ends that count as the same point give no dependable direction for a turn, so the distance
    // to the other segment decides.
    if (IsSamePoint(a0, a1))
        return IsOnSegment(a0, b0, b1);
    if (IsSamePoint(b0, b1))
        return IsOnSegment(b0, a0, a1);
    // Whether both ends of q lie strictly on the same side of the line through p. An end on that
    // line makes the product 0, so touching isn't aside.
    const auto liesAside = [](const Point<T>& p0, const Point<T>& p1, const Point<T>& q0, const Point<T>& q1)
    {
        const auto getTurn = [&](const Point<T>& q)
        { return Verifier::geom::GetTurn(Point<double>(p0), Point<double>(p1), Point<double>(q)); };
        return getTurn(q0) * getTurn(q1) > 0;
    };
    // Both ways are needed: the line through (0,0) and (2,2) separates (4,1) from (1,4), yet the
    // segments don't meet, which shows only from the second segment, as both ends of the first lie
    // on one side of it.
    return !liesAside(a0, a1, b0, b1) && !liesAside(b0, b1, a0, a1);
}

template <class T>
bool DoLinesIntersect(const qd2dLine<T>& first, const qd2dLine<T>& second)
{
    return DoSegmentsIntersect(
        first.GetStartPoint(), first.GetEndPoint(), second.GetStartPoint(), second.GetEndPoint());
}

template <class T>
bool DoPolylinesIntersect(const qd2dPolyLine<T>& first, const qd2dPolyLine<T>& second)
{
    // A single point makes no segment for the loops below to test, so its distance to the other
    // polyline decides.
    if (first.GetPoints().size() == 1)
        return IsPointOnPolyline(first.GetStartPoint(), second);
    if (second.GetPoints().size() == 1)
        return IsPointOnPolyline(second.GetStartPoint(), first);

    const auto secondBox = second.GetBoundingBox();
    const auto meetsSecond = [&](const qd2dLine<T>& line)
    {
        const auto meetsLine = [&line](const qd2dLine<T>& other) { return DoLinesIntersect(line, other); };
        // Spares the walk over the second polyline for each line that stays clear of its box.
        return AreBoxesOverlapping(line.GetBoundingBox(), secondBox, 0) &&
               std::any_of(second.BeginLines(), second.EndLines(), meetsLine);
    };
    return AreBoxesOverlapping(first.GetBoundingBox(), secondBox, 0) &&
           std::any_of(first.BeginLines(), first.EndLines(), meetsSecond);
}

bool DoLineAndPolylineIntersect(const qd2dLine<float>& line, const qd2dPolyLine<float>& polyLine)
{
    const auto meetsLine = [&line](const qd2dLine<float>& segment) { return DoLinesIntersect(line, segment); };
    return std::any_of(polyLine.BeginLines(), polyLine.EndLines(), meetsLine);
}

template <class T>
qd2dSegmentCrossing<T> Intersect2dSegments(const qd2dLine<T>& first, const qd2dLine<T>& second)
{
    std::vector<Point<T>> points;
    // The result has three outcomes: true is a crossing, false with points filled means both are
    // on one line, and false with none means apart.
    if (WMAdapter::IntersectLines(
            first.GetStartPoint(), first.GetEndPoint(), second.GetStartPoint(), second.GetEndPoint(), points))
        return {qd2dSegmentRelation::Crossing, points.front()};
    return {points.empty() ? qd2dSegmentRelation::Apart : qd2dSegmentRelation::OnOneLine, {}};
}

/// Kept within the part of a that b covers. Lines that are nearly parallel need all digits there are.
template <class T>
T GetSegmentIntersectionParameter(const Point<T>& a0, const Point<T>& a1, const Point<T>& b0, const Point<T>& b1)
{
    const auto [first, last] = std::minmax({qdGeometryEvaluator::GetProjectionPointParameter(a0, a1, b0),
        qdGeometryEvaluator::GetProjectionPointParameter(a0, a1, b1)});
    // The ends of b projected onto a, cut to a itself. The range is in order only if b's
    // projection reaches a, so callers should know beforehand that the segments meet.
    const T low = std::max<T>(0, first);
    const T high = std::min<T>(1, last);
    // Parallel segments have no single meeting point; the middle of the shared part stands for it.
    if (Cross(a1 - a0, b1 - b0) == 0)
        return (low + high) / 2;
    using ExactPoint = Point<long double>;
    const ExactPoint start(a0);
    const ExactPoint line = ExactPoint(b1) - ExactPoint(b0);
    // For a from (0,0) to (4,0) and b from (1,-1) to (1,3) this is 4 / 16 = 0.25.
    const auto parameter = static_cast<T>(Cross(ExactPoint(b0) - start, line) / Cross(ExactPoint(a1) - start, line));
    return parameter < low ? low : parameter > high ? high : parameter;
}

template <class T>
bool GetLinesIntersectionParameters(
    const qd2dLine<T>& first, const qd2dLine<T>& second, T& firstParameter, T& secondParameter)
{
    const Point<T> a = first.GetEndPoint() - first.GetStartPoint();
    const Point<T> b = second.GetEndPoint() - second.GetStartPoint();
    const Point<T> gap = second.GetStartPoint() - first.GetStartPoint();
    const T cross = Cross(a, b);
    // Parallel lines with a gap between them never meet. The comparison is exact, so lines that
    // are only nearly parallel pass and can give very large parameters.
    if (cross == 0 && Cross(a, gap) != 0)
        return false;
    // Not limited to 0 to 1: a first line from (0,0) to (4,0) and a second from (6,-1) to (6,1)
    // give 12 / 8 = 1.5 and 4 / 8 = 0.5.
    firstParameter = cross == 0 ? 0 : Cross(gap, b) / cross;
    secondParameter = cross == 0 ? 0 : Cross(gap, a) / cross;
    return true;
}

template <class T>
bool GetLinesIntersectionPoint(const qd2dLine<T>& first, const qd2dLine<T>& second, Point<T>& point)
{
    T firstParameter;
    T secondParameter;
    if (!GetLinesIntersectionParameters(first, second, firstParameter, secondParameter))
        return false;
    // When both are the same endless line the parameter is 0, which makes this the start of the
    // first.
    point = first.GetStartPoint() + (first.GetEndPoint() - first.GetStartPoint()) * firstParameter;
    return true;
}

template <class T>
bool GetLinePolylineIntersectionParameters(
    const qd2dLine<T>& line, const qd2dPolyLine<T>& polyLine, std::vector<T>& parameters)
{
    // The list may hold entries already, so the return value has to compare counts rather than ask
    // whether it is empty.
    const std::size_t oldCount = parameters.size();
    const Point<T> start = line.GetStartPoint();
    const Point<T> end = line.GetEndPoint();
    const auto& points = polyLine.GetPoints();
    // Parameters come in the order of the polyline, not of the line, and a vertex on the line can
    // give one for each segment that ends there.
    for (std::size_t i = 1; i < points.size(); ++i)
        if (DoSegmentsIntersect(start, end, points[i - 1], points[i]))
            parameters.push_back(GetSegmentIntersectionParameter(start, end, points[i - 1], points[i]));
    return parameters.size() > oldCount;
}

void AppendVerticesOnLine(
    const qd2dLine<double>& line, const qd2dPolyLine<double>& polyLine, std::vector<double>& parameters)
{
    // Follows the larger of the two scales, as rounding errors grow with the coordinates.
    const double tolerance =
        kRounding * std::max(qdScaleCalculator<double>::GetScale(line), qdScaleCalculator<double>::GetScale(polyLine));
    for (const Point<double>& vertex : polyLine.GetPoints())
        if (qdMinSquaredDistance::CalculateToLine(vertex, line).squaredDistance <= tolerance * tolerance)
            parameters.push_back(qdGeometryEvaluator::GetProjectionPointParameter(line, vertex));
}

bool IsSomePartOfPolylineOutside(const qd2dPolyLine<double>& polyLine, const qd2dPolyLine<double>& polygon)
{
    // A piece along the polygon's edge is on the boundary and thus counts neither here nor as
    // inside.
    return IsSomePieceIn(polyLine, polygon, qd2dLocation::Outside);
}

bool IsSomePartOfPolylineInside(const qd2dPolyLine<double>& polyLine, const qd2dPolyLine<double>& polygon)
{
    return IsSomePieceIn(polyLine, polygon, qd2dLocation::Inside);
}

#define QD_INSTANTIATE(T)                                                                                              \
    template bool DoSegmentsIntersect(const Point<T>&, const Point<T>&, const Point<T>&, const Point<T>&);             \
    template bool DoLinesIntersect(const qd2dLine<T>&, const qd2dLine<T>&);                                            \
    template bool DoPolylinesIntersect(const qd2dPolyLine<T>&, const qd2dPolyLine<T>&);                                \
    template qd2dSegmentCrossing<T> Intersect2dSegments(const qd2dLine<T>&, const qd2dLine<T>&);                       \
    template T GetSegmentIntersectionParameter(const Point<T>&, const Point<T>&, const Point<T>&, const Point<T>&);    \
    template bool GetLinesIntersectionParameters(const qd2dLine<T>&, const qd2dLine<T>&, T&, T&);                      \
    template bool GetLinesIntersectionPoint(const qd2dLine<T>&, const qd2dLine<T>&, Point<T>&);                        \
    template bool GetLinePolylineIntersectionParameters(const qd2dLine<T>&, const qd2dPolyLine<T>&, std::vector<T>&);

QD_INSTANTIATE(float)
QD_INSTANTIATE(double)
#undef QD_INSTANTIATE
} // namespace cadcam
