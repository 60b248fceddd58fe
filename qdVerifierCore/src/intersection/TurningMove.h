#pragma once

#include "qdVerifierCore/src/intersection/qdvMoveIntersection.h"

namespace Verifier::qdvMoveIntersection
{
// The stock must be one with overhangs.

/// Cuts while the stock turns: whatever the element sweeps goes all round the axis.
Result IntersectMove_Turning(const LinearizedToolTrace& segments, const Parameters& parameters);

/// Cuts while the whole tool turns about an axis that stands still in the stock.
Result IntersectMoveWithToolSpindle(const LinearizedToolTrace& segments, const Parameters& parameters);
} // namespace Verifier::qdvMoveIntersection
