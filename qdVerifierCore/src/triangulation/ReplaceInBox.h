#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"
#include "qdVerifierGeom/TAlignedBox3.h"

namespace Verifier::Dual
{
/// Puts a part into a closed surface, in place of what lies in the box. The part is open where it reaches the sides of
/// the box. A seam along them closes the surface again.
void ReplaceInBox(Surface& surface, const Surface& part, const geom::TAlignedBox3<float>& box);
} // namespace Verifier::Dual
