#pragma once

#include "meshes/Declarations.h"

#include <cstddef>

namespace Verifier
{
/// Closes the sides of an open mesh: from every side at which it ends, a wall hangs down to the floor. Returns how many
/// triangles follow the others now.
std::size_t HangWalls(cadcam::qdTMesh<float>& mesh, float floor);
} // namespace Verifier
