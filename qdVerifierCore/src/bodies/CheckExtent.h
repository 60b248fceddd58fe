#pragma once

#include "qdVerifierGeom/qd3dBoundingBox.h"

#include <string>

namespace Verifier
{
/// Throws for a mesh that reaches so far that floats can't tell places of the stock apart there. The text begins with
/// the name of such meshes.
void CheckExtent(const cadcam::qd3dBoundingBox<float>& box, const std::string& name);
} // namespace Verifier
