#pragma once

#include "geometry2d/qd2dContour.h"

#include <vector>

namespace cadcam
{
/// Copies of contours in which arcs of the sources take the place of their chords. The tolerance is how far the chords
/// may lie from the arcs.
std::vector<qd2dContour<double>> RestoreArcs(const std::vector<qd2dContour<double>>& contours,
    const std::vector<qd2dContour<double>>& sources, double tolerance);
} // namespace cadcam
