#pragma once

#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvInterpolationInterval.h"

#include <vector>

namespace Verifier::qdvMoveIntersection
{
/// The straight pieces that stand for the way of a tool.
struct LinearizedToolTrace
{
    std::vector<qdvGeneralLinearToolTrace> segments;
    float deviation = 0;                 ///< how far the true way may be from them
    qdvInterpolationInterval interval{}; ///< the stretch of the move that they take
};
} // namespace Verifier::qdvMoveIntersection
