#pragma once

#include "geometry2d/qd2dContour.h"

#include <functional>
#include <vector>

namespace cadcam
{
/// The border of an area as closed contours, with the area on their left. Each starts at its leftmost corner, the
/// lowest of several. The pieces hold the border and share nothing but ends within the tolerance, as
/// `qdSplitGeometries` leaves them.
std::vector<qd2dContour<double>> TraceBorder(const std::vector<qd2dContour<double>::Element>& pieces,
    const std::function<bool(const qdTPoint2d<double>&)>& isInside, double tolerance);
} // namespace cadcam
