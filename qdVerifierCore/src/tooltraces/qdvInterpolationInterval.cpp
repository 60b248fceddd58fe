/*
 * Makes and narrows stretches of a move, passing each new pair of ends through the validating
 * constructor.
 */
#include "qdVerifierCore/src/tooltraces/qdvInterpolationInterval.h"

#include "foundation/qdException.h"

#include <algorithm>

namespace Verifier
{
qdvInterpolationInterval qdvInterpolationInterval::FromStepCount(std::uint64_t step, std::uint64_t totalSteps)
{
    if (totalSteps == 0)
        return {};
    // Step 1 of 4 gives 0.25 to 0.5. Neighbours compute their common border alike, so no gap
    // opens. A step at or past the total ends above 1 and throws.
    const float total = static_cast<float>(totalSteps);
    return {static_cast<float>(step) / total, static_cast<float>(step + 1) / total};
}

void qdvInterpolationInterval::Restrict(float start, float end)
{
    const float length = m_end - m_start;
    // Restricting 0.2 to 0.6 by 0.25 and 0.5 gives 0.3 to 0.4. The end is measured back from the
    // old end, so 1 keeps it exactly.
    const float first = std::min(m_start + length * start, m_end); // rounding must not swap what is the same
    *this = {first, std::max(first, m_end - length * (1 - end))};
}

void qdvInterpolationInterval::Validate() const
{
    if (m_start < 0)
        misc::ThrowException("Verifier::qdvInterpolationInterval::Validate: Interval must not start < 0");
    if (m_end > 1)
        misc::ThrowException("Verifier::qdvInterpolationInterval::Validate: Interval must not end > 1");
    if (m_start > m_end)
        misc::ThrowException("Verifier::qdvInterpolationInterval::Validate: Interval must be sorted");
}
} // namespace Verifier
