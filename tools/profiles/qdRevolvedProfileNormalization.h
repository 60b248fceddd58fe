#pragma once

#include "geometry2d/qd2dContour.h"

/// Brings revolved profiles into the one form that tool meshes and intersections rely on.
namespace cadcam::qdRevolvedProfileNormalization
{
/// A normed copy of the profile: it rises counter-clockwise and is joined to the axis at both ends.
qd2dContour<double> ToNormedProfile(const qd2dContour<double>& profile, double tolerance);
} // namespace cadcam::qdRevolvedProfileNormalization
