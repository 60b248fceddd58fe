/*
 * Keeps a running range whose ends start crossed over, so that the first accepted deviation sets
 * both.
 */
#include "qdVerifierCore/src/nails/DeviationExtent.h"

#include "qdVerifierCore/src/nails/qdvVertexData.h"

#include <algorithm>

namespace Verifier
{
void DeviationExtent::Add(const qdvVertexData& data, float limit)
{
    if (!data.HasDeviation()) // comparing what is no number counts as an arithmetic fault
        return;
    const float deviation = data.GetDeviation();
    // With a limit of 5, deviations of -2, 3 and 5 give the range -2 to 3.
    if (deviation >= limit)
        return;
    m_smallest = std::min(m_smallest, deviation);
    m_largest = std::max(m_largest, deviation);
}

std::pair<float, float> DeviationExtent::Get() const
{
    // Ends that are still crossed over mean that no deviation was accepted.
    return m_smallest <= m_largest ? std::pair(m_smallest, m_largest) : std::pair(0.0f, 0.0f);
}
} // namespace Verifier
