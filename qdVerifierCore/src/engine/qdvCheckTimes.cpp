/*
 * Gathers the longest time, the sum and the number of checks, and logs them with the average.
 */
#include "qdVerifierCore/src/engine/qdvCheckTimes.h"

#include "qdVerifierUtil/src/log/LogLine.h"

#include <algorithm>

namespace Verifier
{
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
    // Without any checks the average would divide by zero.
    if (m_count == 0)
        line << "0 checks";
    else
        line << m_longest << " max-time, " << m_total << " total, " << m_total / static_cast<double>(m_count)
             << " average";
}
} // namespace Verifier
