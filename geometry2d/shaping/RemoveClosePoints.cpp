/*
 * Thins a polyline by measuring each point from the last one kept.
 */
#include "geometry2d/shaping/RemoveClosePoints.h"

namespace cadcam
{
qd2dPolyLine<double> RemoveClosePoints(const qd2dPolyLine<double>& polyLine, double distance)
{
    const auto& points = polyLine.GetPoints();
    if (points.size() <= 2)
        return polyLine;

    std::vector<qdTPoint2d<double>> kept{points.front()};
    for (const auto& point : points)
        if (Length(point - kept.back()) >= distance && !IsSamePoint(point, kept.back()))
            kept.push_back(point);
    if (kept.back() != points.back())
    {
        // The last kept point gives way to the end: with distance 1, places 0, 1, 1.5 become 0,
        // 1.5. The start stays.
        if (kept.size() > 1)
            kept.pop_back();
        kept.push_back(points.back());
    }
    return qd2dPolyLine<double>(std::move(kept));
}
} // namespace cadcam
