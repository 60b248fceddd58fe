/*
 * Counts the host's cutting calls and times collision checks, then writes both to the log.
 */
#include "qdVerifierCore/src/engine/CallStatistics.h"

#include "qdVerifierUtil/src/log/LogLine.h"

#include <algorithm>

namespace Verifier
{
void qdvCutMethodStats::Report()
{
    // Indexed by Method, so the names must follow the enum's order; the assertion below only
    // checks their number.
    constexpr const char* kNames[] = {"cut", "bufferedCut", "circularCut", "bufferedCircularCut", "circularSweepCut",
        "bufferedCircularSweepCut", "simulateBufferedCuts"};
    static_assert(std::size(kNames) == MethodCount);

    const LogLine line;
    line << "CutMethodStats";
    for (std::size_t i = 0; i < m_counts.size(); ++i)
        if (m_counts[i] != 0)
            line << ", " << kNames[i] << ": " << m_counts[i];
    // The next report starts from zero again.
    m_counts = {};
}

void qdvCheckTimes::Add(double seconds)
{
    m_longest = std::max(m_longest, seconds);
    m_total += seconds;
    ++m_count;
}

void qdvCheckTimes::Report() const
{
    const LogLine line;
    line << "COLLISION-BENCH: ";
    // Without checks, the average would divide by zero.
    if (m_count == 0)
        line << "0 checks";
    else
        line << m_longest << " max-time, " << m_total << " total, " << m_total / static_cast<double>(m_count)
             << " average";
}
} // namespace Verifier
