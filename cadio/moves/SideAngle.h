#pragma once

#include "qdverifiermath/qdTPoint3d.h"

namespace cadcam
{
inline constexpr double kUndefinedSideAngle = -1e308;

/// How far the tool is turned about its own axis: the angle of its side direction from x, seen after the tool was
/// tilted upright. Both vectors must have length 1 and be perpendicular; without a side the angle is undefined.
double AngleFromUpAndSide(const qdTPoint3d<double>& up, const qdTPoint3d<double>& side);

/// The side direction of an angle between -pi and pi.
qdTPoint3d<double> SideFromUpAndAngle(const qdTPoint3d<double>& up, double angle);
} // namespace cadcam
