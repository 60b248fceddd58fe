#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"

#include <vector>

namespace cadcam
{
/// The outline of a closed polyline with arcs at the corners of these indices, or at all of them when none are given.
/// Nothing checks that the sides leave room for the arcs. A corner that runs straight on throws.
qd2dContour<double> SmoothPolylineCorners(
    const qd2dPolyLine<double>& polyLine, double radius, const std::vector<std::size_t>& corners = {});
} // namespace cadcam
