#pragma once

#include "foundation/ParallelFor.h"
#include "foundation/qdOpenMPParams.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

#include <algorithm>

namespace Verifier
{
/// Calls `work(j)` for every row of a grid of nails, on as many threads as pays.
template <class Work>
void ForEachRow(const VerifierUtil::qdFieldCoordinateScaling& firstAxis,
    const VerifierUtil::qdFieldCoordinateScaling& secondAxis, const Work& work)
{
    constexpr std::int64_t kNailsPerThread = 20000;
    const std::int64_t wanted = static_cast<std::int64_t>(firstAxis.count) * secondAxis.count / kNailsPerThread;
    const std::int64_t threadCount = std::clamp<std::int64_t>(wanted, 1, qdOpenMPParams::GetThreadCount());
    misc::ParallelFor(static_cast<std::int32_t>(threadCount), secondAxis.count, work);
}
} // namespace Verifier
