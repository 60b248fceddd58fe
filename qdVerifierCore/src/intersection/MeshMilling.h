#pragma once

#include "qdVerifierCore/src/intersection/LinearSegment.h"

namespace Verifier::qdvMoveIntersection
{
/// Cuts with a solid that is given by a mesh.
Result IntersectMove_Mesh(const LinearSegment& segment, const Parameters& parameters);
} // namespace Verifier::qdvMoveIntersection
