/*
 * Keeps ranges of angles inside one turn by splitting what crosses angle 0, and sums them into a
 * covered share, less what the weights take away.
 */
#include "qdVerifierCore/src/engagement/qdvAngleSet.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
void qdvAngleSet::Add(float middle, float width, float weight)
{
    m_missing += width * (1 - weight);
    if (!(width < kFullTurn))
        return m_angles.Add({0, kFullTurn});
    // A middle of 0 with width 1 starts at -0.5, which wraps to 5.78; it ends at 6.78, so 0 to 0.5
    // follows as a second range.
    float from = middle - width / 2;
    from -= kFullTurn * std::floor(from * (1 / kFullTurn));
    const float to = from + width;
    if (from < kFullTurn) // which rounding can make of the least below 0
        m_angles.Add({from, std::min(to, kFullTurn)});
    if (to > kFullTurn)
        m_angles.Add({0, to - kFullTurn});
}

float qdvAngleSet::GetShare() const
{
    double covered = -m_missing;
    for (const auto& [from, to] : m_angles.GetIntervals())
        covered += to - from;
    return static_cast<float>(covered / kFullTurn);
}
} // namespace Verifier
