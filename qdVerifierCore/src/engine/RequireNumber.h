#pragma once

#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "qdverifiermath/Frame.h"

namespace Verifier
{
/// Nothing can be compared with what is no number, and a saved state with it can't be loaded. So hosts get an exception
/// that names their call.
void RequireNumber(const char* operation, float value);
void RequireNumber(const char* operation, const cadcam::qdTPoint3d<float>& point);
void RequireNumber(const char* operation, const MATH::Frame<float>& position);

/// A coordinate of a box, where infinity means as far as numbers go.
float RequireBoxCoordinate(const char* operation, float coordinate);
cadcam::qd3dBoundingBox<float> RequireBox(
    const char* operation, cadcam::qdTPoint3d<float> corner, cadcam::qdTPoint3d<float> oppositeCorner);
} // namespace Verifier
