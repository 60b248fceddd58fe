/*
 * Counts under a mutex how often each number of steps was used, so that several threads may add to
 * it, and prints the counts with their total and average. `Add` does nothing unless the debug
 * setting is on. `Print` takes the counts away while it holds the lock, so the next statistics
 * start from nothing.
 */
#include "qdVerifierCore/src/intersection/SamplingHistogram.h"

#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <map>
#include <mutex>
#include <utility>

namespace Verifier::qdvMoveIntersection::SamplingHistogram
{
namespace
{
using Counts = std::map<std::int32_t, std::uint64_t>; ///< number of steps, and how often it was used

std::mutex mutex;
Counts counts;
} // namespace

void Add(std::int32_t steps, double tolerance)
{
    if (qdDebugSettings::GetDebugMeshToolsError() <= 0)
        return;
    if (qdDebugSettings::GetDebugMeshToolsError() > 1)
        LogLine() << "[SIMPLE ERROR] tolerance: " << tolerance << " #samples: " << steps;
    const std::lock_guard lock(mutex);
    ++counts[steps];
}

void Print()
{
    constexpr const char* kLine = "----------------------------";
    const std::lock_guard lock(mutex);
    const Counts printed = std::exchange(counts, {});
    // Without entries, the average below would divide by zero.
    if (printed.empty())
        return;
    LogLine() << "Meshtools sampling steps histogram:";
    LogLine() << kLine;
    std::uint64_t times = 0;
    std::uint64_t sum = 0;
    for (const auto& [steps, count] : printed)
    {
        LogLine() << steps << ": " << count << " times";
        times += count;
        sum += steps * count;
    }
    LogLine() << kLine;
    LogLine() << "Total times: " << times;
    LogLine() << "Total sum: " << sum;
    // This division of integers drops the fraction: 2 steps used three times and 5 steps used once
    // give 11 / 4 = 2.
    LogLine() << "Average: " << sum / times;
    LogLine() << kLine;
}
} // namespace Verifier::qdvMoveIntersection::SamplingHistogram
