#pragma once

#include "qdVerifierGeom/qd3dBoundingBox.h"

#include <string>

namespace Verifier
{
/// Throws if a mesh extends so far from the origin that floats are too coarse for the stock there. The error text
/// begins with `name`.
void CheckExtent(const cadcam::qd3dBoundingBox<float>& box, const std::string& name);
} // namespace Verifier
