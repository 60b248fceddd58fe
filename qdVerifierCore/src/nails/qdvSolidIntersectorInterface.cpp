/*
 * Decides whether an existing intersector can be used again for other options.
 */
#include "qdVerifierCore/src/nails/qdvSolidIntersectorInterface.h"

#include "qdverifiermath/qdvReal.h"

#include <cmath>

namespace Verifier
{
bool AreOptionsCompatible(
    const qdvSolidIntersectorStaticOptions& offered, const qdvSolidIntersectorStaticOptions& wanted)
{
    // An offset of 0 only matches 0, however small the other is. Applying cuts at once also serves
    // callers that don't ask for it, but not the reverse.
    return (offered.m_offset == 0) == (wanted.m_offset == 0) &&
           std::abs(offered.m_offset - wanted.m_offset) <= Math::Epsilon() &&
           offered.m_interleaving == wanted.m_interleaving && offered.m_cuttingTolerance == wanted.m_cuttingTolerance &&
           offered.m_contourTolerance == wanted.m_contourTolerance &&
           (offered.m_applyImmediately || !wanted.m_applyImmediately);
}
} // namespace Verifier
