#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"
#include "qdVerifierGeom/TAlignedBox3.h"

namespace Verifier::Dual
{
/// Leaves the surface open where it reaches the sides of the box. Pieces of a surface still fit together then.
void CutOut(Surface& surface, const geom::TAlignedBox3<float>& box);

/// For the surface of a part of a stock: hides the walls that close it in the material around it.
KindFinder HideSides(const geom::TAlignedBox3<float>& box, float tolerance, const KindFinder& findKind);

/// Puts a part into a closed surface, in place of what lies in the box. The part is open where it reaches the sides of
/// the box. A seam along them closes the surface again.
void ReplaceInBox(Surface& surface, const Surface& part, const geom::TAlignedBox3<float>& box);
} // namespace Verifier::Dual
