#pragma once

#include "qdverifiermath/Quaternion.h"

namespace VerifierUtil
{
/// Between two tool orientations: the tool axis goes along the shortest great circle, and the tool turns evenly about
/// it.
MATH::Quaternion<float> SwingTwistInterpolate(
    const MATH::Quaternion<float>& start, const MATH::Quaternion<float>& end, float t);

/// The shortest way at constant speed; along the chord when the product of the two exceeds the threshold.
MATH::Quaternion<float> SlerpWithThreshold(
    const MATH::Quaternion<float>& start, const MATH::Quaternion<float>& end, float t, float threshold);
} // namespace VerifierUtil
