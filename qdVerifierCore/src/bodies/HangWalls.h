#pragma once

#include "meshes/Declarations.h"

#include <cstddef>

namespace Verifier
{
/// Closes the sides of an open mesh with vertical walls from its border down to the floor. Returns how many triangles
/// were appended.
std::size_t HangWalls(cadcam::qdTMesh<float>& mesh, float floor);
} // namespace Verifier
