#pragma once

#include "meshes/Declarations.h"

namespace Verifier
{
/// Closes the sides of an open mesh: from every side at which it ends, a wall hangs down to the floor.
void HangWalls(cadcam::qdTMesh<float>& mesh, float floor);
} // namespace Verifier
