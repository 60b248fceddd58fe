/*
 * Computes the points that two lines, a line and an arc, or two arcs share, with the parameter of
 * each point on both curves. Pairs with an arc first pass through IntersectWithoutLength, which
 * settles the case of a curve that is hardly more than a point, so that the formulas after it can
 * rely on some length. Candidates are then computed on the full line or circle and kept if their
 * parameters lie within both curves. Touching curves can give the same point twice.
 */
#include "geometry2d/intersect/qd2dIntersectionKernels.h"

#include "geometry2d/intersect/qd2dArcSegmentIntersection.h"
#include "geometry2d/intersect/qd2dSegmentIntersections.h"
#include "geometry2d/measure/qdGeometryEvaluator.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/measure/qdScaleCalculator.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <optional>
#include <tuple>

namespace cadcam
{
namespace
{
using namespace qdGeometryEvaluator;

template <class T>
using Point = qdTPoint2d<T>;
template <class T>
using Result = qd2dIntersectionResult<T>;
template <class T>
using Results = std::vector<Result<T>>;

using Verifier::Math::Epsilon;

template <class T>
bool IsOnCurve(T parameter)
{
    // Both ends belong to the curve. A parameter that is not a number fails the test.
    return 0 <= parameter && parameter <= 1;
}

/// Segments on one line share the ends that lie on both.
template <class T>
Results<T> IntersectOverlappingLines(const qd2dLine<T>& a, const qd2dLine<T>& b)
{
    Results<T> results;
    // For segments from 0 to 4 and from 2 to 6 on one axis, the ends at 4 and 2 remain. An end
    // that both segments have comes out twice, so equal segments give four results.
    for (const Point<T>& end : {a.GetStartPoint(), a.GetEndPoint(), b.GetStartPoint(), b.GetEndPoint()})
    {
        const T onA = GetProjectionPointParameter(a, end);
        const T onB = GetProjectionPointParameter(b, end);
        if (IsOnCurve(onA) && IsOnCurve(onB))
            results.push_back({onA, onB, end});
    }
    return results;
}

template <class T>
T GetCrossingParameter(const qd2dLine<T>& a, const qd2dLine<T>& b)
{
    // The result runs along the first argument, so the caller swaps the lines to get the parameter
    // on the other one.
    return GetSegmentIntersectionParameter(a.GetStartPoint(), a.GetEndPoint(), b.GetStartPoint(), b.GetEndPoint());
}

/// Curves without length meet another where their start lies on it; none when both have length.
template <class T, class First, class Second>
std::optional<Results<T>> IntersectWithoutLength(const First& first, const Second& second)
{
    const bool isFirstShort = first.GetLength() <= Epsilon<T>();
    const bool isSecondShort = second.GetLength() <= Epsilon<T>();
    // No value tells the caller to go on with its own formulas, while an empty list is a final
    // answer: the curves don't meet.
    if (!isFirstShort && !isSecondShort)
        return std::nullopt;

    const Point<T> firstStart = first.GetStartPoint();
    const Point<T> secondStart = second.GetStartPoint();
    if (isFirstShort && isSecondShort)
        return IsSamePoint(firstStart, secondStart) ? Results<T>{{0, 0, firstStart}} : Results<T>{};

    const auto foot = isFirstShort ? qdMinSquaredDistance::CalculateFoot<T>(firstStart, second)
                                   : qdMinSquaredDistance::CalculateFoot<T>(secondStart, first);
    // Written as a negation so that a distance that is not a number also counts as no meeting.
    if (!(foot.squaredDistance < kSamePointSquared<T>))
        return Results<T>{};
    return isFirstShort ? Results<T>{{0, foot.parameter, firstStart}} : Results<T>{{foot.parameter, 0, secondStart}};
}

/// Where the line's nearest point to the centre lies on both.
template <class T>
Results<T> FindTangency(const qd2dLine<T>& line, const qd2dArc<T>& arc)
{
    const Point<T> center = arc.GetCenter();
    const Point<T> foot = GetProjectionPoint(line, center);
    // Rounding errors grow with the size of the coordinates, so the tolerance follows the largest
    // of them.
    const T tolerance = std::numeric_limits<T>::epsilon() *
                        std::max({std::abs(foot.x), std::abs(foot.y), std::abs(center.x), std::abs(center.y)});
    // The foot may lie beyond an end of the segment or outside the sweep of the arc. The distances
    // to the bounded curves rule out both.
    const auto onLine = qdMinSquaredDistance::CalculateToLine(foot, line);
    const auto onArc = qdMinSquaredDistance::CalculateToArc(foot, arc);
    if (std::sqrt(onLine.squaredDistance) > tolerance || std::sqrt(onArc.squaredDistance) > tolerance)
        return {};
    return {{onLine.parameter, onArc.parameter, foot}};
}

/// Lets the arcs take the same roles in either order, so that the same points come out.
template <class T>
bool IsArcLess(const qd2dArc<T>& a, const qd2dArc<T>& b)
{
    const auto getKey = [](const qd2dArc<T>& arc) {
        return std::tuple(
            arc.GetCenter().y, arc.GetCenter().x, arc.GetRadius(), arc.GetStartAngle(), arc.GetSweepAngle());
    };
    return getKey(a) < getKey(b);
}

template <class T>
Results<T> IntersectOrderedArcs(const qd2dArc<T>& a, const qd2dArc<T>& b)
{
    const T tolerance = Epsilon<T>() * std::max(qdScaleCalculator<T>::GetScale(a), qdScaleCalculator<T>::GetScale(b));
    const T radiusA = a.GetRadius();
    const T radiusB = b.GetRadius();
    const Point<T> between = b.GetCenter() - a.GetCenter();
    const T distance = Length(between);
    // The circles are too far apart, one lies within the other, or they share their centre. The
    // last case must leave here, even for equal radii, because the distance is a divisor below.
    if (distance > radiusA + radiusB + tolerance || std::abs(radiusA - radiusB) - tolerance > distance ||
        distance <= tolerance)
        return {};

    // Distance from the first centre to the chord through both crossings. Radii of 5 and centres 6
    // apart give 36 / 12 = 3, a squared height of 25 - 9 = 16 and so points 4 to either side of
    // the middle.
    const T along = (distance * distance + radiusA * radiusA - radiusB * radiusB) / (2 * distance);
    const T squaredHeight = radiusA * radiusA - along * along;
    // The tolerance above admits circles that just miss each other, for which the square is
    // negative. They count as touching, and both points fall on the middle.
    const T height = squaredHeight <= kSamePointSquared<T> ? 0 : std::sqrt(squaredHeight);
    const Point<T> direction = between / distance;
    const Point<T> middle = a.GetCenter() + direction * along;
    const Point<T> aside = Point<T>{-direction.y, direction.x} * height;

    Results<T> results;
    for (const Point<T>& point : {middle + aside, middle - aside})
    {
        const T onA = GetProjectionPointParameter(a, point);
        const T onB = GetProjectionPointParameter(b, point);
        if (IsOnCurve(onA) && IsOnCurve(onB))
            results.push_back({onA, onB, point});
    }
    return results;
}
} // namespace

template <class T>
std::vector<qd2dIntersectionResult<T>> IntersectLineLine(const qd2dLine<T>& first, const qd2dLine<T>& second)
{
    if (!DoLinesIntersect(first, second))
        return {};
    const Point<T> a = first.GetEndPoint() - first.GetStartPoint();
    const Point<T> b = second.GetEndPoint() - second.GetStartPoint();
    // Parallel lines that still intersect lie on one line. They have to leave here, since they
    // have no single crossing.
    if (Cross(a, b) == 0)
        return IntersectOverlappingLines(first, second);

    const T onFirst = GetCrossingParameter(first, second);
    // The point is computed along the first line. For lines from (0, 0) to (4, 0) and from (1, -1)
    // to (1, 1) the parameters are 0.25 and 0.5, and the point is (1, 0).
    return {{onFirst, GetCrossingParameter(second, first), first.GetStartPoint() + a * onFirst}};
}

template <class T>
std::vector<qd2dIntersectionResult<T>> IntersectLineArc(const qd2dLine<T>& line, const qd2dArc<T>& arc)
{
    if (auto results = IntersectWithoutLength<T>(line, arc))
        return std::move(*results);

    const Point<T> center = arc.GetCenter();
    const T radius = arc.GetRadius();
    const Point<T> fromCenter = line.GetStartPoint() - center;
    const Point<T> direction = line.GetEndPoint() - line.GetStartPoint();
    // Puts start + t * direction into the equation of the circle, so that the roots are parameters
    // on the line. From (-2, 0) to (2, 0) with the unit circle, a = 16, b = -16 and c = 3 give
    // 0.75 and 0.25, the points at x = 1 and x = -1.
    const QuadraticEquation<T> equation{.a = Dot(direction, direction),
        .b = 2 * Dot(direction, fromCenter),
        .c = Dot(fromCenter, fromCenter) - radius * radius};
    // Set to 0 because the gap below is computed even when the solver finds no root and leaves
    // them alone.
    std::array<T, 2> roots{};
    const QuadraticSolution solution = SolveQuadratic(equation, roots[0], roots[1]);

    const T tolerance = std::numeric_limits<T>::epsilon() *
                        std::max(qdScaleCalculator<T>::GetScale(arc), qdScaleCalculator<T>::GetScale(line));
    const T gap = line.GetLength() * (roots[0] - roots[1]);
    // The right side is the squared chord that a line touching the circle would cut from one whose
    // radius is larger by the tolerance. Roots closer than that can't be told from touching and
    // are left to FindTangency.
    const bool areApart = gap * gap >= (2 * radius + tolerance) * 4 * tolerance;

    Results<T> results;
    if (solution == QuadraticSolution::OneRoot || (solution == QuadraticSolution::TwoRoots && areApart))
        for (const T root : roots)
        {
            if (!IsOnCurve(root))
                continue;
            const Point<T> point = GetPointFromParameter(line, root);
            if (const T onArc = GetProjectionPointParameter(arc, point); IsOnCurve(onArc))
                results.push_back({root, onArc, point});
        }
    // Also reached when the crossings lie beyond the ends of the curves; FindTangency checks the
    // ends itself.
    return results.empty() ? FindTangency(line, arc) : results;
}

template <class T>
std::vector<qd2dIntersectionResult<T>> IntersectArcArc(const qd2dArc<T>& first, const qd2dArc<T>& second)
{
    if (auto results = IntersectWithoutLength<T>(first, second))
        return std::move(*results);
    // The arc that is not less takes the first role. When that is the second argument, the
    // parameters are swapped back to the order of the call.
    if (!IsArcLess(first, second))
        return IntersectOrderedArcs(first, second);
    return Swapped(IntersectOrderedArcs(second, first));
}

// The bodies of these templates are in this file, so the types that others can link to are listed
// here.
#define QD_INSTANTIATE(T)                                                                                              \
    template Results<T> IntersectLineLine(const qd2dLine<T>&, const qd2dLine<T>&);                                     \
    template Results<T> IntersectLineArc(const qd2dLine<T>&, const qd2dArc<T>&);                                       \
    template Results<T> IntersectArcArc(const qd2dArc<T>&, const qd2dArc<T>&);

QD_INSTANTIATE(float)
QD_INSTANTIATE(double)
#undef QD_INSTANTIATE
} // namespace cadcam
