/*
 * Checks numbers passed to an operation and throws an exception that names this operation if one
 * isn't usable. A point is checked as a frame, and the checks end in one helper that builds the
 * message. Thresholds and box coordinates may be infinite; the latter are clamped.
 */
#include "qdVerifierCore/src/engine/RequireNumber.h"

#include "foundation/qdException.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <string>

namespace Verifier
{
namespace
{
void Require(const char* operation, bool isNumber)
{
    if (!isNumber)
        misc::ThrowException(("qdvEngine::" + std::string(operation) + ": This is no number!").c_str());
}
} // namespace

void RequireNumber(const char* operation, float value)
{
    Require(operation, std::isfinite(value));
}

void RequireNumber(const char* operation, const cadcam::qdTPoint3d<float>& point)
{
    RequireNumber(operation, MATH::Frame<float>{point, {}});
}

void RequireNumber(const char* operation, const MATH::Frame<float>& position)
{
    Require(operation, position.IsFinite());
}

void RequireThreshold(const char* operation, float threshold)
{
    Require(operation, !std::isnan(threshold));
}

float RequireBoxCoordinate(const char* operation, float coordinate)
{
    constexpr float kFarthest = std::numeric_limits<float>::max();
    // Must come before the clamping: comparisons with NaN are false, so `std::clamp` would let it
    // through. Infinity passes and becomes about 3.4e38.
    Require(operation, !std::isnan(coordinate));
    return std::clamp(coordinate, -kFarthest, kFarthest);
}

cadcam::qd3dBoundingBox<float> RequireBox(
    const char* operation, cadcam::qdTPoint3d<float> corner, cadcam::qdTPoint3d<float> oppositeCorner)
{
    // The corners are copies, so these writes don't reach the caller's points.
    for (float* coordinate : {&corner.x, &corner.y, &corner.z, &oppositeCorner.x, &oppositeCorner.y, &oppositeCorner.z})
        *coordinate = RequireBoxCoordinate(operation, *coordinate);
    return {corner, oppositeCorner};
}
} // namespace Verifier
