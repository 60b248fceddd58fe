/*
 * Logs how often each method was used, leaving out unused ones, then resets the counts.
 */
#include "qdVerifierCore/src/engine/qdvCutMethodStats.h"

#include "qdVerifierUtil/src/log/LogLine.h"

namespace Verifier
{
void qdvCutMethodStats::Report()
{
    constexpr const char* kNames[] = {"cut", "bufferedCut", "circularCut", "bufferedCircularCut", "circularSweepCut",
        "bufferedCircularSweepCut", "simulateBufferedCuts"};
    // The names must follow the order of `Method`; this checks only their number.
    static_assert(std::size(kNames) == MethodCount);

    const LogLine line;
    line << "CutMethodStats";
    for (std::size_t i = 0; i < m_counts.size(); ++i)
        if (m_counts[i] != 0)
            line << ", " << kNames[i] << ": " << m_counts[i];
    m_counts = {};
}
} // namespace Verifier
