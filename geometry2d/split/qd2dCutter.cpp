/*
 * Finds which stretches of a line or arc stay outside a closed border, as parameter intervals from
 * 0 to 1. The piece is cut at its crossings with the border, and one test point per stretch tells
 * whether it lies inside. IsNearPolyline builds on this: it lays rectangles around the lines and
 * circles around the points of a polyline, and intersects what they leave over.
 */
#include "geometry2d/split/qd2dCutter.h"

#include "geometry2d/intersect/qd2dBoxRelations.h"
#include "geometry2d/intersect/qd2dIntersections.h"
#include "geometry2d/measure/qdGeometryEvaluator.h"
#include "geometry2d/measure/qdScaleCalculator.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "qdverifiermath/Normalize.h"

#include <algorithm>

namespace cadcam
{
namespace
{
constexpr double kEpsilon = 1e-12;

/// Where the piece meets the border, between 0 and 1, which come first and last.
std::vector<double> GetCuts(const qd2dGeometry<double>& piece, const qd2dContour<double>& border)
{
    std::vector<double> crossings;
    for (const auto& element : border.GetElements())
        AppendIntersectionParameters(piece, *element, crossings);
    std::ranges::sort(crossings);

    std::vector<double> cuts{0};
    // Drops duplicates, as when two border elements report the corner they share: crossings at
    // 0.3, 0.3 and 1 give the cuts 0, 0.3 and 1.
    for (const double crossing : crossings)
        if (crossing > cuts.back() + kEpsilon && crossing < 1 - kEpsilon)
            cuts.push_back(crossing);
    cuts.push_back(1);
    return cuts;
}
} // namespace

qd2dCutter::qd2dCutter(const qd2dContour<double>& border)
    : m_border(border), m_locator({border}), m_tolerance(kEpsilon * qdScaleCalculator<double>::GetScale(border))
{
}

qd2dCutter qd2dCutter::MakeAroundLine(const qd2dLine<double>& line, double distance)
{
    const qdTPoint2d<double> start = line.GetStartPoint();
    const qdTPoint2d<double> end = line.GetEndPoint();
    const qdTPoint2d<double> along = Normalize(end - start) * distance;
    const qdTPoint2d<double> left{-along.y, along.x};
    // Counter-clockwise: for a line from (0, 0) to (10, 0) and distance 2 the corners are (0, -2),
    // (10, -2), (10, 2) and (0, 2).
    return qd2dCutter(CreateContourFromPoints(
        qd2dPolyLine<double>({start - left, end - left, end + left, start + left, start - left})));
}

qd2dCutter qd2dCutter::MakeAroundPoint(const qdTPoint2d<double>& point, double distance)
{
    qd2dContour<double> circle;
    circle.AddGeometry(misc::MakeAutoPointer<qd2dArc<double>>(point, distance, 0., 360.));
    return qd2dCutter(circle);
}

qdIntervalSet qd2dCutter::GetRemainder(const qd2dGeometry<double>& piece) const
{
    qdIntervalSet remainder;
    const std::vector<double> cuts = GetCuts(piece, m_border);
    for (std::size_t i = 1; i < cuts.size(); ++i)
    {
        // The piece doesn't cross the border between neighbouring cuts, so the middle speaks for
        // the whole stretch. One that runs along the border isn't Inside and stays in the
        // remainder.
        const auto middle = qdGeometryEvaluator::GetPointFromParameter(piece, (cuts[i - 1] + cuts[i]) / 2);
        if (m_locator.GetLocation(middle, m_tolerance) != qd2dLocation::Inside)
            remainder.Add({cuts[i - 1], cuts[i]});
    }
    return remainder;
}

bool IsNearPolyline(const qd2dGeometry<double>& piece, const qd2dPolyLine<double>& polyLine, double distance)
{
    const qd2dBoundingBox<double> box = piece.GetBoundingBox();
    // Starts as the whole piece, and cutters can only shrink it. For a polyline without points
    // nothing is removed and the answer is false.
    qdIntervalSet remainder(0, 1);
    for (auto line = polyLine.BeginLines(); line != polyLine.EndLines(); ++line)
        if (AreBoxesOverlapping((*line).GetBoundingBox(), box, distance))
            remainder.Intersect(qd2dCutter::MakeAroundLine(*line, distance).GetRemainder(piece));
    for (const qdTPoint2d<double>& point : polyLine.GetPoints())
        if (AreBoxesOverlapping({point, point}, box, distance))
            remainder.Intersect(qd2dCutter::MakeAroundPoint(point, distance).GetRemainder(piece));

    // Two cutters may leave the point where they touch.
    return std::ranges::all_of(remainder.GetIntervals(),
        [](const qdIntervalSet::Interval& interval) { return interval.upper <= interval.lower; });
}
} // namespace cadcam
