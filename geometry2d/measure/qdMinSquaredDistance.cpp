/*
 * Finds the nearest place on a curve by dispatching on the curve's kind. Lines and arcs compute
 * their foot directly; polylines and contours hand the foot on each piece to NearestPiece, which
 * turns a parameter along the piece into one along the whole. Contour elements go through
 * CalculateFoot again, so they may be of any kind it handles. The polyline overload of
 * CalculateToGeometry keeps the parameter along the segment instead and reports which segment it
 * was.
 */
#include "geometry2d/measure/qdMinSquaredDistance.h"

#include "foundation/Require.h"
#include "geometry2d/measure/qdGeometryEvaluator.h"
#include "geometry2d/qd2dPoint.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>
#include <cmath>

namespace cadcam::qdMinSquaredDistance
{
namespace
{
using Verifier::Math::Epsilon;

/// Farther away than anything.
template <class T>
constexpr T kNoDistanceYet = std::is_same_v<T, float> ? T(3e38f) : T(1e308);

/// Finds the nearest of several pieces that follow each other, with its parameter along the whole.
template <class T>
class NearestPiece
{
public:
    // Pieces must come in order of travel, since m_length stands for everything before the current
    // one.
    void Add(const Foot<T>& foot, T length)
    {
        // Strictly nearer, so a foot on a joint stays with the earlier piece.
        if (foot.squaredDistance < m_nearest.squaredDistance)
        {
            m_nearest = foot;
            // Pieces of 2 and 6 with the foot halfway along the second: 2 + 0.5 * 6 = 5, from
            // which Get makes 5 / 8 = 0.625.
            m_lengthToFoot = m_length + foot.parameter * length;
        }
        m_length += length;
    }

    Foot<T> Get() const
    {
        // When no piece has a length, the parameter is 0 rather than a division by zero.
        return {m_nearest.squaredDistance, m_length > 0 ? m_lengthToFoot / m_length : 0, m_nearest.point};
    }

private:
    Foot<T> m_nearest{kNoDistanceYet<T>, 0, {}};
    T m_length = 0;
    // Measured from the start of the whole, not of the piece.
    T m_lengthToFoot = 0;
};
} // namespace

template <class T>
T Calculate(const qdTPoint2d<T>& point, const qd2dGeometry<T>& geometry)
{
    return CalculateFoot(point, geometry).squaredDistance;
}

template <class T>
Foot<T> CalculateFoot(const qdTPoint2d<T>& point, const qd2dGeometry<T>& geometry)
{
    return misc::Visit(
        geometry, &qd2dGeometry<T>::AcceptVisitor,
        [&](const qd2dPolyLine<T>& polyLine) -> Foot<T>
        {
            // A single point has no lines to walk, so the overload that works on points takes
            // over; it throws when there are none. The segment number is dropped on return.
            if (polyLine.GetPoints().size() < 2)
                return CalculateToGeometry(point, polyLine);
            NearestPiece<T> nearest;
            for (auto line = polyLine.BeginLines(); line != polyLine.EndLines(); ++line)
                nearest.Add(CalculateToLine(point, *line), (*line).GetLength());
            return nearest.Get();
        },
        [&](const qd2dContour<T>& contour)
        {
            if (contour.IsEmpty())
                contour.GetStartPoint(); // throws
            NearestPiece<T> nearest;
            for (const auto& element : contour.GetElements())
                nearest.Add(CalculateFoot(point, *element), element->GetLength());
            return nearest.Get();
        },
        [&](const qd2dArc<T>& arc) { return CalculateToArc(point, arc); },
        [&](const qd2dLine<T>& line) { return CalculateToLine(point, line); },
        [&](const qd2dPoint<T>& other) {
            return Foot<T>{CalculateToPoint(point, other.GetPoint()), 0, other.GetPoint()};
        });
}

template <class T>
T CalculateToGeometry(const qdTPoint2d<T>& point, const qd2dContour<T>& contour)
{
    // Tested here so that the exception names this function; Calculate would throw its own.
    misc::Require(!contour.IsEmpty(), "cadcam::qdMinSquaredDistance::CalculateToGeometry: "
                                      "Impossible to calculate distance to empty contour");
    return Calculate(point, contour);
}

template <class T>
SegmentFoot<T> CalculateToGeometry(const qdTPoint2d<T>& point, const qd2dPolyLine<T>& polyLine)
{
    const auto& points = polyLine.GetPoints();
    misc::Require(!points.empty(), "cadcam::qdMinSquaredDistance::CalculateToGeometry: "
                                   "Impossible to calculate distance to epmty polyline");

    // The second index is 1 from two points on and 0 for a single one, which then acts as a
    // segment from itself to itself.
    SegmentFoot<T> nearest{CalculateToSegment(point, points[0], points[points.size() > 1]), 0};
    for (std::size_t i = 2; i < points.size(); ++i)
    {
        const Foot<T> foot = CalculateToSegment(point, points[i - 1], points[i]);
        // Segment numbers start at 0: the one ending at points[2] is segment 1.
        if (foot.squaredDistance < nearest.squaredDistance)
            nearest = {foot, i - 1};
    }
    return nearest;
}

template <class T>
Foot<T> CalculateToLine(const qdTPoint2d<T>& point, const qd2dLine<T>& line)
{
    return CalculateToSegment(point, line.GetStartPoint(), line.GetEndPoint());
}

template <class T>
Foot<T> CalculateToArc(const qdTPoint2d<T>& point, const qd2dArc<T>& arc)
{
    const T sweep = arc.GetSweepAngle();
    const Foot<T> start{CalculateToPoint(point, arc.GetStartPoint()), 0, arc.GetStartPoint()};
    // Leaves early because the sweep is a divisor below.
    if (std::abs(sweep) <= Epsilon<T>())
        return start;

    const T sweepToPoint = arc.GetSweepTo(point);
    // Epsilon lets a direction just past the end still count as on the arc; the clamp then brings
    // its parameter back to 1.
    if (std::abs(sweepToPoint) - Epsilon<T>() <= std::abs(sweep))
    {
        const T parameter = std::clamp<T>(sweepToPoint / sweep, 0, 1);
        // The nearest place lies on the ray from the centre through the point, so only the radii
        // matter: with radius 5, points 7 and 3 from the centre are both 2 away, squared 4.
        const T gap = arc.GetRadius() - Length(point - arc.GetCenter());
        // The clamped parameter stays within the range where this call doesn't demand a length.
        return {gap * gap, parameter, qdGeometryEvaluator::GetPointFromParameter(arc, parameter)};
    }
    const Foot<T> end{CalculateToPoint(point, arc.GetEndPoint()), 1, arc.GetEndPoint()};
    return end.squaredDistance - Epsilon<T>() > start.squaredDistance ? start : end;
}

template <class Point, class T>
Foot<T, Point> CalculateToSegment(const Point& point, const Point& start, const Point& end)
{
    const Point direction = end - start;
    const T along = Dot(point - start, direction);
    const T squaredLength = Dot(direction, direction);
    // Both this and squaredLength carry the segment's length as a factor, so they compare without
    // dividing. Coinciding ends make it 0 and return the start, which keeps the division below
    // from a zero divisor.
    if (along <= 0)
        return {CalculateToPoint(point, start), 0, start};
    if (along >= squaredLength)
        return {CalculateToPoint(point, end), 1, end};

    // From (0, 0) to (4, 0) with the point (1, 3): 4 / 16 = 0.25, the foot is (1, 0) and the
    // squared distance 9.
    const T parameter = along / squaredLength;
    const Point foot = start + direction * parameter;
    return {CalculateToPoint(point, foot), parameter, foot};
}

// Only CalculateToSegment is also built for points of space; CalculateToPoint needs no entry, as
// the header holds its body.
#define QD_INSTANTIATE(T)                                                                                              \
    template T Calculate(const qdTPoint2d<T>&, const qd2dGeometry<T>&);                                                \
    template Foot<T> CalculateFoot(const qdTPoint2d<T>&, const qd2dGeometry<T>&);                                      \
    template T CalculateToGeometry(const qdTPoint2d<T>&, const qd2dContour<T>&);                                       \
    template SegmentFoot<T> CalculateToGeometry(const qdTPoint2d<T>&, const qd2dPolyLine<T>&);                         \
    template Foot<T> CalculateToLine(const qdTPoint2d<T>&, const qd2dLine<T>&);                                        \
    template Foot<T> CalculateToArc(const qdTPoint2d<T>&, const qd2dArc<T>&);                                          \
    template Foot<T> CalculateToSegment(const qdTPoint2d<T>&, const qdTPoint2d<T>&, const qdTPoint2d<T>&);             \
    template Foot<T, qdTPoint3d<T>> CalculateToSegment(                                                                \
        const qdTPoint3d<T>&, const qdTPoint3d<T>&, const qdTPoint3d<T>&);

QD_INSTANTIATE(float)
QD_INSTANTIATE(double)
#undef QD_INSTANTIATE
} // namespace cadcam::qdMinSquaredDistance
