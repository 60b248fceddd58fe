/*
 * Helpers that turn polylines into contours, copy elements, and measure and set the direction of
 * closed curves. Direction rests on the signed area, which is computed on a flattened copy and is
 * positive for counter-clockwise curves. The box checks tell whether a curve stays within the box
 * that its two ends span.
 */
#include "geometry2d/shaping/qd2dContourUtils.h"

#include "foundation/Require.h"
#include "geometry2d/measure/qdScaleCalculator.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/qdGeometryCopy.h"
#include "geometry2d/shaping/qd2dContourFlattener.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace cadcam
{
namespace
{
// Shared by contours and polylines, which differ only in the test for their direction. Open curves
// throw.
template <class Curve>
void Orient(Curve& curve, bool isClockwise, bool (*isCounterClockwise)(const Curve&))
{
    misc::Require(curve.IsClosed(), "Can't orient open contour.");
    // Equal flags mean the wrong direction: a counter-clockwise curve that should be clockwise
    // compares true with true and is reversed.
    if (isCounterClockwise(curve) == isClockwise)
        curve.Reverse();
}
} // namespace

// A single point has no lines and becomes a point element instead; no points give an empty
// contour.
template <class T>
qd2dContour<T> CreateContourFromPoints(const qd2dPolyLine<T>& polyLine)
{
    qd2dContour<T> contour;
    if (polyLine.GetPoints().size() == 1)
        contour.AddGeometry(misc::MakeAutoPointer<qd2dPoint<T>>(polyLine.GetStartPoint()));
    for (auto line = polyLine.BeginLines(); line != polyLine.EndLines(); ++line)
        contour.AddGeometry(misc::MakeAutoPointer<qd2dLine<T>>(*line));
    return contour;
}

std::vector<qd2dContour<double>> CreateContoursFromPolylines(const std::vector<qd2dPolyLine<double>>& polyLines)
{
    std::vector<qd2dContour<double>> contours;
    contours.reserve(polyLines.size());
    std::ranges::transform(polyLines, std::back_inserter(contours), CreateContourFromPoints<double>);
    return contours;
}

std::vector<qd2dContour<double>::Element> CollectElementCopies(const qd2dContour<double>& contour)
{
    return CollectElementCopies(std::vector{contour});
}

// Only the top level is walked, so a nested contour is copied as one element.
std::vector<qd2dContour<double>::Element> CollectElementCopies(const std::vector<qd2dContour<double>>& contours)
{
    std::vector<qd2dContour<double>::Element> copies;
    for (const qd2dContour<double>& contour : contours)
        for (const auto& element : contour.GetElements())
            copies.push_back(qdGeometryCopy::Copy(*element));
    return copies;
}

// Sums the cross products of each element's ends, which gives twice the area of the chord polygon,
// and adds what arcs enclose beyond their chords. The contour has to end where it starts, or the
// sum depends on where the origin lies. A unit circle of two half arcs gets 0 from the chords and
// pi from each arc, and half of that is pi.
double GetSignedArea(const qd2dContour<double>& contour)
{
    double doubled = 0;
    // Flattening brings arcs inside nested contours to the top level, where the cast below finds
    // them.
    const qd2dContour<double> flat = qd2dContourFlattener<double>::Flatten(contour);
    for (const auto& element : flat.GetElements())
    {
        doubled += Cross(element->GetStartPoint(), element->GetEndPoint());
        if (const auto* arc = dynamic_cast<const qd2dArc<double>*>(element.Get()))
        {
            // Clockwise arcs have a negative sweep, so their part is subtracted.
            const double sweep = arc->GetSweepAngle() * std::numbers::pi / 180;
            doubled += arc->GetRadius() * arc->GetRadius() * (sweep - std::sin(sweep)); // beyond the chord
        }
    }
    return doubled / 2;
}

bool IsCounterClockwise(const qd2dContour<double>& contour)
{
    // An area of 0 counts as counter-clockwise.
    return GetSignedArea(contour) >= 0;
}

void OrientContour(qd2dContour<double>& contour, bool isClockwise)
{
    Orient(contour, isClockwise, IsCounterClockwise);
}

void OrientPolyline(qd2dPolyLine<double>& polyLine, bool isClockwise)
{
    Orient<qd2dPolyLine<double>>(polyLine, isClockwise, [](const auto& p) { return p.GetSignedArea() >= 0; });
}

// A quarter circle from (1,0) to (0,1) passes; a half circle from (1,0) to (-1,0) fails, as it
// reaches a y of 1 or -1 while its ends stay at 0.
bool IsWithinEndpointsBoundingBox(const qd2dGeometry<double>& geometry)
{
    const qd2dBoundingBox<double> box = geometry.GetBoundingBox();
    const qd2dBoundingBox<double> ends(geometry.GetStartPoint(), geometry.GetEndPoint());
    const auto getCoordinates = [](const qd2dBoundingBox<double>& b) {
        return std::array{b.GetMinX(), b.GetMinY(), b.GetMaxX(), b.GetMaxY()};
    };

    // Rounding grows with the size of the coordinates, so the tolerance does too: a scale of 1000
    // allows 1e-9.
    const double tolerance = 1e-12 * qdScaleCalculator<double>::GetScale(geometry);
    return std::ranges::equal(getCoordinates(box), getCoordinates(ends),
        [tolerance](double a, double b) { return std::abs(a - b) <= tolerance; });
}

// True for an empty list.
bool AreAllWithinEndpointsBoundingBox(const std::vector<qd2dContour<double>::Element>& geometries)
{
    return std::ranges::all_of(
        geometries, [](const auto& geometry) { return IsWithinEndpointsBoundingBox(*geometry); });
}

template qd2dContour<float> CreateContourFromPoints(const qd2dPolyLine<float>&);
template qd2dContour<double> CreateContourFromPoints(const qd2dPolyLine<double>&);
} // namespace cadcam
