#pragma once

#include "qdVerifierCore/src/intersection/qdvMoveIntersection.h"
#include "qdVerifierCore/src/tooltraces/qdvInterpolationInterval.h"

namespace Verifier::qdvMoveIntersection
{
/// A quick test whether the element may reach any material on a stretch of a thread. Most holders stay beside the
/// stock, and computing what they sweep takes much longer.
bool MayMeetThread(const qdvToolTrace& thread, const qdvInterpolationInterval& stretch, const Parameters& parameters);
} // namespace Verifier::qdvMoveIntersection
