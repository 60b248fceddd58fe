/*
 * Tracks the smallest and largest deviation below a limit, skipping vertices without one; the
 * range is 0 to 0 if none counted.
 */
#include "qdVerifierCore/src/workpiece/DeviationExtent.h"

#include "qdVerifierCore/src/workpiece/qdvVertexData.h"
#include "qdverifiermath/PackFloat25.h"

#include <algorithm>

namespace Verifier
{
void DeviationExtent::Add(const qdvVertexData& data, float limit)
{
    constexpr std::int32_t kNeutral = std::numeric_limits<std::int32_t>::max();
    constexpr int kTargetBits = 7;
    if (data.gougeExcess == qdvVertexData::kNone || data.gougeExcess == kNeutral)
        return;
    // The upper 25 bits hold the packed deviation. The unsigned cast makes the shift fill with
    // zeros.
    const float deviation = UnpackFloat25(static_cast<std::uint32_t>(data.gougeExcess) >> kTargetBits);
    if (!(deviation < limit))
        return;
    m_smallest = std::min(m_smallest, deviation);
    m_largest = std::max(m_largest, deviation);
}

std::pair<float, float> DeviationExtent::Get() const
{
    return m_smallest <= m_largest ? std::pair(m_smallest, m_largest) : std::pair(0.0f, 0.0f);
}
} // namespace Verifier
