/*
 * Converts a box to the range of nail blocks it covers and flags each of them as changed; an empty
 * range flags none.
 */
#include "qdVerifierCore/src/nails/qdvVolumeComputation.h"

namespace Verifier
{
void qdvVolumeComputation::Invalidate(const geom::TAlignedBox3<float>& box)
{
    const qdvNailRect blocks = m_layout.FindGroups(m_layout.FindNails(box));
    for (std::int32_t b = blocks.y0; b < blocks.y1; ++b)
        for (std::int32_t a = blocks.x0; a < blocks.x1; ++a)
            m_blocks[m_layout.GetGroupIndex(a, b)].isChanged = true;
}
} // namespace Verifier
