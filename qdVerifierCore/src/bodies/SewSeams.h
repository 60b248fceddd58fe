#pragma once

#include "meshes/Declarations.h"

namespace Verifier
{
/// Patches of a mesh that meet within a distance, or within a little of the mesh's size, get the points and sides of
/// their seam in common, wherever each of them has its own points there. Other meshes that hold the same lists stay as
/// they are.
void SewSeams(cadcam::qdTMesh<float>& mesh, float width);
} // namespace Verifier
