/*
 * Combines two areas by union, intersection or difference. Polylines go straight through the
 * region code: they become polygons, are combined and come back as closed polylines. Contours take
 * a longer way: their elements are split against each other, each input's pieces feed a point
 * locator, and the border tracer keeps the pieces that have the result on just one side. An
 * attempt that leaves an open contour is repeated with a finer tolerance, and the first border
 * that is closed throughout is sorted into outlines and holes.
 */
#include "geometry2d/booleans/BooleanOperation.h"

#include "foundation/qdException.h"
#include "geometry2d/booleans/TraceBorder.h"
#include "geometry2d/intersect/qd2dPointLocator.h"
#include "geometry2d/regions/qd2dNesting.h"
#include "geometry2d/shaping/qd2dContourFlattener.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "geometry2d/split/qdSplitGeometries.h"

#include <algorithm>

namespace cadcam
{
namespace
{
using Contour = qd2dContour<double>;
using Contours = std::vector<Contour>;
using Elements = std::vector<Contour::Element>;

[[noreturn]] void ThrowOpen()
{
    misc::ThrowException("src must be closed poly line.");
}

// Stops at the first open polyline, so the region is only ever made from closed outlines.
qd2dRegion ToRegion(const std::vector<qd2dPolyLine<double>>& polyLines)
{
    std::vector<qd2dPolygon> outlines;
    for (const qd2dPolyLine<double>& polyLine : polyLines)
    {
        if (!polyLine.IsClosed())
            ThrowOpen();
        outlines.push_back(polyLine.GetPoints());
    }
    return MakeRegion(outlines);
}

std::vector<qd2dPolyLine<double>> ToPolyLines(qd2dRegion region)
{
    std::vector<qd2dPolyLine<double>> polyLines;
    for (qd2dPolygon& polygon : region)
    {
        // Repeating the first point closes the polyline. This needs a polygon with at least one
        // point. Reverse then flips the direction in which Combine left it.
        polygon.push_back(qdTPoint2d<double>(polygon.front()));
        polyLines.emplace_back(std::move(polygon)).Reverse();
    }
    return polyLines;
}

// Puts the flattened elements of all contours into one list, since the later steps need no
// grouping by contour. Empty contours add nothing, while open ones throw.
Elements CollectElements(const Contours& contours)
{
    Contour elements;
    for (const Contour& contour : contours)
    {
        if (!contour.IsEmpty() && !contour.IsClosed())
            ThrowOpen();
        elements.AddGeometries(qd2dContourFlattener<double>::Flatten(contour));
    }
    return {elements.GetElements().begin(), elements.GetElements().end()};
}

qd2dPointLocator MakeLocator(const Elements& pieces)
{
    // One contour takes the pieces of every loop, so that the locator judges outlines and holes
    // together.
    Contour boundary;
    for (const Contour::Element& piece : pieces)
        boundary.AddGeometry(piece);
    return qd2dPointLocator({boundary});
}

// SymmetricDifference ends in the exception here, so callers have to break it up into plain
// differences first.
bool IsCovered(bool isInFirst, bool isInSecond, BooleanOperationType operation)
{
    switch (operation)
    {
    case BooleanOperationType::Intersection:
        return isInFirst && isInSecond;
    case BooleanOperationType::Difference:
        return isInFirst && !isInSecond;
    case BooleanOperationType::Union:
        return isInFirst || isInSecond;
    default:
        misc::ThrowException("Operation is not defined.");
    }
}

/// The border of what the operation leaves.
Contours TraceCombined(const Elements& first, const Elements& second, BooleanOperationType operation, double tolerance)
{
    auto [pieces, secondPieces] = qdSplitGeometries::SplitBoth(first, second, tolerance);
    // Both locators must exist before the pieces are pooled below: afterwards `pieces` holds the
    // second input too, and `secondPieces` has been moved from. They use the split pieces rather
    // than the elements passed in, so they see the same geometry as the tracer.
    const qd2dPointLocator inFirst = MakeLocator(pieces);
    const qd2dPointLocator inSecond = MakeLocator(secondPieces);
    const auto isInside = [&](const qdTPoint2d<double>& point)
    {
        // Any location other than Inside, such as one on the boundary, counts as not covered.
        const auto holds = [&](const qd2dPointLocator& locator)
        { return locator.GetLocation(point, 0) == qd2dLocation::Inside; };
        return IsCovered(holds(inFirst), holds(inSecond), operation);
    };
    std::ranges::move(secondPieces, std::back_inserter(pieces));
    return TraceBorder(pieces, isInside, tolerance);
}

/// Puts the holes behind their outlines and lets all run the other way round.
Contours SortBorder(const Contours& border)
{
    // The polygons only serve to find out what lies within what. Their precision follows the size
    // of the contour: a length of 200 gives 0.2.
    constexpr double kShare = 1e-3;
    std::vector<qd2dPolyLine<double>> polygons;
    for (const Contour& contour : border)
        polygons.push_back(qd2dGeometryPolygonizer<double>::Polygonize(contour, kShare * contour.GetLength()));
    const std::vector<std::size_t> parents = qd2dNesting::ComputeParents(polygons);
    Contours sorted;
    // The tracer keeps the area on the left, so counterclockwise contours are outlines and the
    // others holes. An island within a hole is counterclockwise too and becomes an outline of its
    // own.
    for (std::size_t outline = 0; outline < border.size(); ++outline)
        if (IsCounterClockwise(border[outline]))
        {
            sorted.push_back(border[outline]);
            for (std::size_t hole = 0; hole < border.size(); ++hole)
                if (hole != outline && parents[hole] == outline && !IsCounterClockwise(border[hole]))
                    sorted.push_back(border[hole]);
        }
    // Comes last because the tests above tell outlines from holes by their direction.
    for (Contour& contour : sorted)
        contour.Reverse();
    return sorted;
}
} // namespace

std::vector<qd2dPolyLine<double>> BooleanOperation(const std::vector<qd2dPolyLine<double>>& first,
    const std::vector<qd2dPolyLine<double>>& second, BooleanOperationType operation)
{
    return ToPolyLines(Combine(ToRegion(first), ToRegion(second), operation));
}

Contours BooleanOperation(
    const Contours& first, const Contours& second, BooleanOperationType operation, double tolerance)
{
    if (operation == BooleanOperationType::SymmetricDifference)
    {
        // What only the first covers and what only the second covers can't overlap, so the two
        // results are simply put in one list.
        Contours both = BooleanOperation(first, second, BooleanOperationType::Difference, tolerance);
        std::ranges::move(
            BooleanOperation(second, first, BooleanOperationType::Difference, tolerance), std::back_inserter(both));
        return both;
    }
    const Elements firstElements = CollectElements(first);
    const Elements secondElements = CollectElements(second);
    const auto isClosed = [](const Contour& contour) { return contour.IsClosed(); };
    // From 0.01 the attempts go on with 0.001, 0.0001 and so on, as long as the value exceeds
    // 1e-12. An empty border passes the test as well, so an empty result is returned and doesn't
    // throw. A tolerance that starts at 1e-12 or less throws without any attempt.
    for (constexpr double kFinest = 1e-12; tolerance > kFinest; tolerance /= 10)
        if (const Contours border = TraceCombined(firstElements, secondElements, operation, tolerance);
            std::ranges::all_of(border, isClosed))
            return SortBorder(border);
    misc::ThrowException("Contours can't be combined."); // what nearly coincides gets tangled, but not that finely
}
} // namespace cadcam
