#pragma once

#include "geometry2d/qd2dContour.h"

namespace cadcam
{
/// What lies farthest to the right at each height among the parts of a contour that rise, from bottom to top. Level
/// lines join it where it jumps aside, and it begins with those of the contour that lead to it.
qd2dContour<double> CalculateRightEnvelope(const qd2dContour<double>& contour);
} // namespace cadcam
