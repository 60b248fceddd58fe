#pragma once

#include "qdVerifierCore/src/tooltraces/qdvToolTrace.h"

#include <functional>

namespace Verifier
{
/// When a tool passes something, as a share of its way: then it is nearest. The distance is looked at so often along
/// the way that no passage lies between two times.
float FindPassingTime(int count, const std::function<double(float time)>& getDistance);

/// The same for the tool's axis, from a height above the tip on, and the point of that which is nearest at a time.
float FindPassingTime(const qdvToolTrace& trace, const qdvToolTrace::Vector& place, float lowest);
qdvToolTrace::Vector FindAxisPoint(
    const qdvToolTrace& trace, float time, const qdvToolTrace::Vector& place, float lowest);
} // namespace Verifier
