#pragma once

#include "qdVerifierCore/src/intersection/qdvMoveIntersection.h"

namespace Verifier::qdvMoveIntersection
{
// These need an extended field as stock.

/// Cuts while the stock turns: what the element sweeps is removed all around the axis.
Result IntersectMove_Turning(const LinearizedToolTrace& segments, const Parameters& parameters);

/// Cuts while the whole tool turns about an axis that is fixed in the stock.
Result IntersectMoveWithToolSpindle(const LinearizedToolTrace& segments, const Parameters& parameters);
} // namespace Verifier::qdvMoveIntersection
