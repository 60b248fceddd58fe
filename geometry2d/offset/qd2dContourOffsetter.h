#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"

#include <vector>

/// Contours of lines and arcs at a distance from others.
namespace cadcam::qd2dContourOffsetter
{
/// Closed contours bound a region; a positive distance makes it larger, whichever way they run. Open ones throw.
std::vector<qd2dContour<double>> OffsetRegion(const std::vector<qd2dContour<double>>& contours, double distance);
std::vector<qd2dContour<double>> OffsetRegion(const std::vector<qd2dPolyLine<double>>& polyLines, double distance);

/// A positive distance moves to the left of the direction of travel. Open contours are welcome.
std::vector<qd2dContour<double>> OffsetToSide(const std::vector<qd2dContour<double>>& contours, double distance);
std::vector<qd2dContour<double>> OffsetToSide(const std::vector<qd2dPolyLine<double>>& polyLines, double distance);
} // namespace cadcam::qd2dContourOffsetter
