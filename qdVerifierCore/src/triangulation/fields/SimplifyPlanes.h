#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"

namespace Verifier
{
/// Saves triangles in the planes of a height field's surface, and along straight edges between them: else the wall of a
/// slot would have some for each nail. Vertices at the border of the surface stay, so that it fits to those beside it.
void SimplifyPlanes(Dual::Surface& surface, float spacing);
} // namespace Verifier
