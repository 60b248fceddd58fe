#pragma once

#include "meshes/Declarations.h"

namespace Verifier
{
/// Whether a mesh is just a box with sides along X, Y and Z.
bool IsBoxMesh(const cadcam::qdTMesh<float>& mesh);
} // namespace Verifier
