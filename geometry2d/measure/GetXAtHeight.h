#pragma once

#include "geometry2d/qd2dGeometry.h"

namespace cadcam
{
/// Where a line or an arc that doesn't turn back in y has the height, which lies between those of its ends.
double GetXAtHeight(const qd2dGeometry<double>& piece, double height);
} // namespace cadcam
