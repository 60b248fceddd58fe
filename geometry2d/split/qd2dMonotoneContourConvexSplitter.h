#pragma once

#include "geometry2d/qd2dContour.h"

#include <vector>

/// Cutting a contour that rises in y into parts of simple shape, between its elements. A gap always starts a new part;
/// what is smaller than a millionth of the contour is left out. A line that goes down throws.
namespace cadcam::qd2dMonotoneContourConvexSplitter
{
/// The parts turn only to the left, by no more than a quarter from one element to the next. Clockwise arcs come as
/// chords that stay within the tolerance, each a part of its own.
std::vector<qd2dContour<double>> SplitIntoConvexParts(const qd2dContour<double>& contour, double chordTolerance);

/// Along the parts x may fall after it has risen, but not the other way round.
std::vector<qd2dContour<double>> SplitIntoYConvexParts(const qd2dContour<double>& contour);
} // namespace cadcam::qd2dMonotoneContourConvexSplitter
