#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"

#include <vector>

namespace cadcam
{
/// A line for every segment; a single point for a polyline of one.
template <class T>
qd2dContour<T> CreateContourFromPoints(const qd2dPolyLine<T>& polyLine);
std::vector<qd2dContour<double>> CreateContoursFromPolylines(const std::vector<qd2dPolyLine<double>>& polyLines);

/// Copies of the contours' elements, contour after contour; nested contours stay whole.
std::vector<qd2dContour<double>::Element> CollectElementCopies(const qd2dContour<double>& contour);
std::vector<qd2dContour<double>::Element> CollectElementCopies(const std::vector<qd2dContour<double>>& contours);

/// What a closed contour encloses; positive when it runs counter-clockwise.
double GetSignedArea(const qd2dContour<double>& contour);

/// By the area that a closed contour encloses; true for none.
bool IsCounterClockwise(const qd2dContour<double>& contour);

/// Reverses what runs the wrong way; an open one throws. What encloses no area counts as counter-clockwise.
void OrientContour(qd2dContour<double>& contour, bool isClockwise);
void OrientPolyline(qd2dPolyLine<double>& polyLine, bool isClockwise);

/// Whether the curve stays within the box of its ends, as arcs do that were split at their extreme points.
bool IsWithinEndpointsBoundingBox(const qd2dGeometry<double>& geometry);
bool AreAllWithinEndpointsBoundingBox(const std::vector<qd2dContour<double>::Element>& geometries);
} // namespace cadcam
