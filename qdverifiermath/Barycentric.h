#pragma once

#include "qdverifiermath/qdTPoint2d.h"

/// Values at the corners of a triangle, spread over its area. Where floats would lose too many digits, the exact result
/// is computed and rounded once.
namespace MATH
{
/// The weights with which the corners a, b and c make up the point p; some are negative when it lies outside. False,
/// with the weights untouched, when the corners lie on one line or a coordinate isn't finite.
bool GetBarycentricCoordinates2d(const cadcam::qdTPoint2d<float>& p, const cadcam::qdTPoint2d<float>& a,
    const cadcam::qdTPoint2d<float>& b, const cadcam::qdTPoint2d<float>& c, float& wa, float& wb, float& wc);

/// The sum of three values, each times its weight.
float InterpolateBarycentric(float q0, float q1, float q2, float w0, float w1, float w2);
} // namespace MATH
