#pragma once

#include "qdVerifierCore/src/intersection/LinearSegment.h"

#include <span>

namespace Verifier::qdvMoveIntersection
{
/// Cuts with a solid of revolution. There may be several successive pieces if no callback wants single ones: nails that
/// several of them reach are then changed only once.
Result IntersectMove_Revolved(std::span<const qdvGeneralLinearToolTrace> pieces, float deviation,
    const qdvInterpolationInterval& interval, const Parameters& parameters);
} // namespace Verifier::qdvMoveIntersection
