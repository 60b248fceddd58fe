#pragma once

#include "qdVerifierCore/src/intersection/LinearSegment.h"

#include <span>

namespace Verifier::qdvMoveIntersection
{
/// Cuts with a solid of revolution. Several pieces, each of which begins where the last one ended, are for a cut that
/// nobody follows: nails that several of them reach change once.
Result IntersectMove_Revolved(std::span<const qdvGeneralLinearToolTrace> pieces, float deviation,
    const qdvInterpolationInterval& interval, const Parameters& parameters);
} // namespace Verifier::qdvMoveIntersection
