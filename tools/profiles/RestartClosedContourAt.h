#pragma once

#include "geometry2d/qd2dContour.h"

namespace cadcam
{
/// Lets a closed contour start at a point that lies on it, cutting the element there if need be. False for an open or
/// empty one, which stays as it is.
bool RestartClosedContourAt(qd2dContour<double>& contour, const qdTPoint2d<double>& point);
} // namespace cadcam
