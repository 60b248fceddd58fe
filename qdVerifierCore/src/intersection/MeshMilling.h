#pragma once

#include "qdVerifierCore/src/intersection/LinearSegment.h"

namespace Verifier::qdvMoveIntersection
{
/// Cuts with any solid that a mesh bounds.
Result IntersectMove_Mesh(const LinearSegment& segment, const Parameters& parameters);
} // namespace Verifier::qdvMoveIntersection
