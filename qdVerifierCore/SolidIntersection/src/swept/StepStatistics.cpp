/*
 * Sums up the steps of each move until `Print` reports total, average and maximum and resets them.
 */
#include "qdVerifierCore/SolidIntersection/src/swept/StepStatistics.h"

#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

namespace Verifier::SI
{
void StepStatistics::AddMove(std::size_t steps)
{
    m_total += steps;
    m_most = std::max(m_most, steps);
    ++m_moves;
}

void StepStatistics::Print()
{
    // Avoids a division by zero below. The average is rounded down: 7 steps in 2 moves give 3.
    if (m_moves == 0)
        return;
    if (qdDebugSettings::GetPrintSolidStampingStats())
        LogLine() << "Stamping-Steps ---  Total: " << m_total << " / avg: " << m_total / m_moves
                  << " / max: " << m_most;
    *this = {};
}
} // namespace Verifier::SI
