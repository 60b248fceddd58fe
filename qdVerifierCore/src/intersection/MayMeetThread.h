#pragma once

#include "qdVerifierCore/src/intersection/qdvMoveIntersection.h"
#include "qdVerifierCore/src/tooltraces/qdvInterpolationInterval.h"

namespace Verifier::qdvMoveIntersection
{
/// Whether the element may come to any material on a stretch of a thread. Most holders stay beside the stock, which is
/// found out much sooner than what they sweep.
bool MayMeetThread(const qdvToolTrace& thread, const qdvInterpolationInterval& stretch, const Parameters& parameters);
} // namespace Verifier::qdvMoveIntersection
