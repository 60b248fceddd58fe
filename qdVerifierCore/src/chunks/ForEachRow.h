#pragma once

#include "foundation/ParallelFor.h"
#include "foundation/qdOpenMPParams.h"
#include "qdVerifierCore/src/nails/qdvNailGroupLayout.h"

#include <algorithm>

namespace Verifier
{
/// Calls `work(j)` for every row of the nails, on as many threads as pays.
template <class Work>
void ForEachRow(const qdvNailRect& nails, const Work& work)
{
    constexpr std::int64_t kNailsPerThread = 20000;
    const std::int64_t rowCount = nails.y1 - nails.y0;
    const std::int64_t wanted = (nails.x1 - nails.x0) * rowCount / kNailsPerThread;
    const std::int64_t threadCount = std::clamp<std::int64_t>(wanted, 1, qdOpenMPParams::GetThreadCount());
    misc::ParallelFor(static_cast<std::int32_t>(threadCount), static_cast<std::int32_t>(rowCount),
        [&](std::int32_t row) { work(nails.y0 + row); });
}
} // namespace Verifier
