/*
 * Finds out how closed polylines lie within each other. One place inside each stands for the whole
 * line, and the smallest other line around that place is its parent. Parents form chains that end
 * at a line that is its own parent; the length of the chain is the inclusion number, and whether
 * that is even decides the orientation. The other functions don't call `Check`, so it has to run
 * before them where the input may be unfit.
 */
#include "geometry2d/regions/qd2dNesting.h"

#include "foundation/Require.h"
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
    // Equal areas keep their input order, so of two identical lines only the earlier one can get
    // the other as its parent.
    std::ranges::stable_sort(order, {}, [&](std::size_t i) { return areas[i]; });
    return order;
}

/// Of the widest places at some heights the one that is farthest from the line.
qdTPoint2d<double> FindPlaceWithin(const qd2dPolyLine<double>& polyLine, const Box& box)
{
    constexpr double kClear = 0.1; // of the size: no place needs to be farther
    const qdTPoint2d<double> size = box.GetSize();
    const auto& points = polyLine.GetPoints();
    // Stays the answer for a line with nothing inside, where no place has a distance above 0. The
    // line needs at least one point.
    qdTPoint2d<double> farthest = points.front();
    double most = 0;
    std::vector<double> crossings;
    for (const double share : {0.5, 0.3, 0.7, 0.1, 0.9})
    {
        const double height = box.GetMinimum().y + share * size.y;
        crossings.clear();
        // A corner exactly at the height counts as below it, so a line that passes through the
        // corner crosses once. A closed line therefore crosses an even number of times, and each
        // pair of sorted crossings bounds a stretch inside.
        for (std::size_t i = 1; i < points.size(); ++i)
            if (const auto& a = points[i - 1], &b = points[i]; (a.y > height) != (b.y > height))
                crossings.push_back(a.x + (b.x - a.x) * ((height - a.y) / (b.y - a.y)));
        std::ranges::sort(crossings);
        double width = 0;
        qdTPoint2d<double> place;
        for (std::size_t i = 1; i < crossings.size(); i += 2)
            if (const double here = crossings[i] - crossings[i - 1]; here > width)
            {
                width = here;
                place = {crossings[i - 1] + here / 2, height};
            }
        // The place is at most half the width away from the line, so a gap this narrow can't beat
        // the best one so far.
        if (width * width <= most)
            continue;
        const double distance = qdMinSquaredDistance::CalculateToGeometry(place, polyLine).squaredDistance;
        if (distance > most)
        {
            farthest = place;
            most = distance;
        }
        // A square of side 10 is done after the first height: its middle has the squared distance
        // 25, and 0.01 * 200 = 2 is enough.
        if (most >= kClear * kClear * Dot(size, size))
            break;
    }
    return farthest;
}
} // namespace

void Check(const PolyLines& polyLines)
{
    for (const auto& polyLine : polyLines)
    {
        misc::Require(polyLine.IsClosed(), "Outer contour must be closed.");
        misc::Require(!qd2dSelfIntersectionChecker::HasSelfIntersections(polyLine),
            "Input polygon must not have selfintersections.");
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

    // Lines that don't cross lie in each other or side by side as a whole. So one place tells, and the farther it is
    // from the line around it, the farther may that one stray over others.
    std::vector<qdTPoint2d<double>> places;
    for (std::size_t i = 0; i < polyLines.size(); ++i)
        places.push_back(FindPlaceWithin(polyLines[i], boxes[i]));

    std::vector<std::size_t> parents(polyLines.size());
    std::iota(parents.begin(), parents.end(), 0);
    VisitOverlappingPairs(sortedBoxes, 0,
        [&](std::size_t small, std::size_t large)
        {
            const std::size_t i = order[small];
            const std::size_t j = order[large];
            // In the order of area the first line found around the place is the smallest. This
            // needs pairs that come with the smaller index first and, for each of these, the
            // larger ones in ascending order. A parent then stands later in the order than its
            // child, so chains can't run in circles.
            if (parents[i] == i && GetPointLocation(places[i], polyLines[j], 0) != qd2dLocation::Outside)
                parents[i] = j;
        });
    return parents;
}

std::vector<std::size_t> ComputeInclusionNumbers(const std::vector<std::size_t>& parents)
{
    std::vector<std::size_t> numbers(parents.size(), 0);
    // Climbs until a line is its own parent: the parents {0, 0, 1} give the numbers 0, 1, 2.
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
