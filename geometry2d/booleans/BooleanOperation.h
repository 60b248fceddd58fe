#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"
#include "geometry2d/regions/qd2dRegion.h"

#include <vector>

namespace cadcam
{
/// Combines two regions, each bounded by closed polylines; one within another is a hole, one within that an island. The
/// result runs clockwise round the material, each outline followed by its holes.
std::vector<qd2dPolyLine<double>> BooleanOperation(const std::vector<qd2dPolyLine<double>>& first,
    const std::vector<qd2dPolyLine<double>>& second, BooleanOperationType operation);

/// The same for contours of lines and arcs, which stay what they are. Places within the tolerance of each other count
/// as one. Each result starts at its leftmost corner, the lowest of several.
std::vector<qd2dContour<double>> BooleanOperation(const std::vector<qd2dContour<double>>& first,
    const std::vector<qd2dContour<double>>& second, BooleanOperationType operation, double tolerance);
} // namespace cadcam
