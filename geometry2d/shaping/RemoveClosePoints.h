#pragma once

#include "geometry2d/qd2dPolyLine.h"

namespace cadcam
{
/// A copy without points that are closer than the distance to the one kept before them. Both ends stay.
qd2dPolyLine<double> RemoveClosePoints(const qd2dPolyLine<double>& polyLine, double distance);
} // namespace cadcam
