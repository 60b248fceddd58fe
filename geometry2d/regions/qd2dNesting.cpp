#include "geometry2d/regions/qd2dNesting.h"

#include "foundation/qdException.h"
#include "geometry2d/intersect/qd2dPointLocation.h"
#include "geometry2d/intersect/qd2dSegmentIntersections.h"
#include "geometry2d/intersect/qd2dSelfIntersectionChecker.h"
#include "geometry2d/intersect/qdBoundingBoxesTree.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/shaping/qd2dContourUtils.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace cadcam::qd2dNesting
{
namespace
{
using Box = qd2dBoundingBox<double>;

std::vector<Box> GetBoxes(const PolyLines& polyLines)
{
    std::vector<Box> boxes;
    for (const auto& polyLine : polyLines)
        boxes.push_back(polyLine.GetBoundingBox());
    return boxes;
}

/// From the smallest to the largest.
std::vector<std::size_t> SortByArea(const PolyLines& polyLines)
{
    std::vector<double> areas;
    for (const auto& polyLine : polyLines)
        areas.push_back(std::abs(polyLine.GetSignedArea()));
    std::vector<std::size_t> order(polyLines.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, {}, [&](std::size_t i) { return areas[i]; });
    return order;
}

/// Lines that don't cross lie in each other or side by side as a whole. So the place that is farthest from the other
/// line tells, also where they stray over each other a little.
bool IsInside(const qd2dPolyLine<double>& inner, const Box& box, const qd2dPolyLine<double>& outer)
{
    constexpr double kClear = 0.1; // of the size: no place needs to be farther
    const double clear = kClear * Length(box.GetMaximum() - box.GetMinimum());
    const auto& points = inner.GetPoints();
    qdTPoint2d<double> farthest = points.front();
    double most = 0;
    for (std::size_t i = 1; i < points.size() && most < clear * clear; ++i)
        for (const auto& place : {points[i], (points[i - 1] + points[i]) / 2})
            if (const double distance = qdMinSquaredDistance::CalculateToGeometry(place, outer).squaredDistance;
                distance > most)
            {
                farthest = place;
                most = distance;
            }
    return GetPointLocation(farthest, outer, 0) != qd2dLocation::Outside;
}
} // namespace

void Check(const PolyLines& polyLines)
{
    for (const auto& polyLine : polyLines)
    {
        if (!polyLine.IsClosed())
            misc::ThrowException("Outer contour must be closed.");
        if (qd2dSelfIntersectionChecker::HasSelfIntersections(polyLine))
            misc::ThrowException("Input polygon must not have selfintersections.");
    }
    VisitOverlappingPairs(GetBoxes(polyLines), 0,
        [&](std::size_t i, std::size_t j)
        {
            if (IsSomePartOfPolylineInside(polyLines[i], polyLines[j]) &&
                IsSomePartOfPolylineOutside(polyLines[i], polyLines[j]))
                misc::ThrowException("Contours must not have intersection.");
        });
}

std::vector<std::size_t> ComputeParents(const PolyLines& polyLines)
{
    const std::vector<std::size_t> order = SortByArea(polyLines);
    const std::vector<Box> boxes = GetBoxes(polyLines);
    std::vector<Box> sortedBoxes;
    for (const std::size_t i : order)
        sortedBoxes.push_back(boxes[i]);

    std::vector<std::size_t> parents(polyLines.size());
    std::iota(parents.begin(), parents.end(), 0);
    VisitOverlappingPairs(sortedBoxes, 0,
        [&](std::size_t small, std::size_t large)
        {
            const std::size_t i = order[small];
            const std::size_t j = order[large];
            if (parents[i] == i && IsInside(polyLines[i], boxes[i], polyLines[j]))
                parents[i] = j;
        });
    return parents;
}

std::vector<std::size_t> ComputeInclusionNumbers(const std::vector<std::size_t>& parents)
{
    std::vector<std::size_t> numbers(parents.size(), 0);
    for (std::size_t i = 0; i < parents.size(); ++i)
        for (std::size_t j = i; parents[j] != j; j = parents[j])
            ++numbers[i];
    return numbers;
}

void OrientByInclusion(PolyLines& polyLines, const std::vector<std::size_t>& inclusionNumbers, bool outerClockwise)
{
    for (std::size_t i = 0; i < polyLines.size(); ++i)
        OrientPolyline(polyLines[i], (inclusionNumbers[i] % 2 == 0) == outerClockwise);
}
} // namespace cadcam::qd2dNesting
