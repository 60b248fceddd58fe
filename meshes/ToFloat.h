#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace cadcam
{
/// The nearest `float` that files and the engine can hold: neither infinite nor denormal.
inline float ToFloat(double value)
{
    constexpr double kLargest = 3e38f;
    if (std::abs(value) < std::numeric_limits<float>::min())
        return 0;
    return static_cast<float>(std::clamp(value, -kLargest, kLargest));
}

inline qdTPoint3d<float> ToFloat(const qdTPoint3d<double>& point)
{
    return {ToFloat(point.x), ToFloat(point.y), ToFloat(point.z)};
}
} // namespace cadcam
