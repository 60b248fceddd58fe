#pragma once

#include "geometry2d/qd2dContour.h"

#include <vector>

namespace cadcam
{
/// The box round all contours; empty when they are.
qd2dBoundingBox<double> GetContoursBoundingBox(const std::vector<qd2dContour<double>>& contours);
} // namespace cadcam
