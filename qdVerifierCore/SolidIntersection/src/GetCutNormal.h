#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <algorithm>
#include <cmath>

namespace Verifier::SI
{
/// The unit normal of the stock's surface where a cut ends on a nail: the tool's own normal there, turned around. At
/// the upper end of the removed interval it never points up, and at the lower end never down, even if rounding has
/// chosen the wrong side of a sharp edge of the tool.
inline cadcam::qdTPoint3d<float> GetCutNormal(const cadcam::qdTPoint3d<double>& outOfSolid, bool isUpper)
{
    // Turns it around; tiny parts become 0, since their squares would underflow.
    const auto clean = [](double part) { return 2 - (part + 2); };
    cadcam::qdTPoint3d<float> normal(
        cadcam::qdTPoint3d<double>{clean(outOfSolid.x), clean(outOfSolid.y), clean(outOfSolid.z)});
    normal.z = isUpper ? std::min(normal.z, 0.0f) : std::max(normal.z, 0.0f);
    const float square = Dot(normal, normal);
    constexpr float kNearly = 1e-3f; // the length is so near to 1 that one Newton step replaces the square root
    if (std::abs(square - 1) <= kNearly)
        return normal * (1.5f - 0.5f * square);
    return square > 0 ? normal * (1 / std::sqrt(square)) : cadcam::qdTPoint3d<float>{0, 0, isUpper ? -1.0f : 1.0f};
}
} // namespace Verifier::SI
