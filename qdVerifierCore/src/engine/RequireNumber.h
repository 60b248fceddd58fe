#pragma once

#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "qdverifiermath/Frame.h"

namespace Verifier
{
/// Throws an exception that names the host's call if a value is NaN. Such values can't be compared, and files with them
/// couldn't be loaded.
void RequireNumber(const char* operation, float value);
void RequireNumber(const char* operation, const cadcam::qdTPoint3d<float>& point);
void RequireNumber(const char* operation, const MATH::Frame<float>& position);

/// The same for a threshold, but infinity is fine: nothing reaches it.
void RequireThreshold(const char* operation, float threshold);

/// The same for a coordinate of a box. Infinity becomes the largest finite number.
float RequireBoxCoordinate(const char* operation, float coordinate);
cadcam::qd3dBoundingBox<float> RequireBox(
    const char* operation, cadcam::qdTPoint3d<float> corner, cadcam::qdTPoint3d<float> oppositeCorner);
} // namespace Verifier
