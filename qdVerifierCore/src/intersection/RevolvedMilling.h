#pragma once

#include "qdVerifierCore/src/intersection/qdvMoveIntersection.h"

namespace Verifier::qdvMoveIntersection
{
/// Cuts with a solid of revolution. Several pieces, each of which begins where the last one ended, are for a cut that
/// nobody follows: nails that several of them reach change once.
Result IntersectMove_Revolved(const LinearizedToolTrace& way, const Parameters& parameters);
} // namespace Verifier::qdvMoveIntersection
