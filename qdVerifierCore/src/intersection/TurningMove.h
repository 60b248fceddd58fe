#pragma once

#include "qdVerifierCore/src/intersection/qdvMoveIntersection.h"

namespace Verifier::qdvMoveIntersection
{
/// Cuts while the stock turns: whatever the element sweeps goes all round the axis. The stock must have nails that bear
/// overhangs.
Result IntersectMove_Turning(const LinearizedToolTrace& segments, const Parameters& parameters);
} // namespace Verifier::qdvMoveIntersection
