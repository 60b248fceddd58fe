/*
 * Fixes the last block along each axis once, then finds blocks by dividing cell numbers and
 * clamping the result.
 */
#include "qdVerifierCore/src/triangulation/blocks/EqualBlocks.h"

#include <cmath>

namespace Verifier::Dual
{
EqualBlocks::EqualBlocks(const Axes& axes, std::int32_t size, std::int32_t before, std::int32_t few)
    : m_axes(axes), m_size(size), m_before(before)
{
    // With 100 grid points, `before` 1 and size 32, the last block is 100 / 32 = 3; with `few` 5
    // it is 95 / 32 = 2.
    for (int axis = 0; axis < 3; ++axis)
        m_all.last[axis] = std::max(0, (axes[axis].count - 1 - few + before) / size);
}

BlockRange EqualBlocks::FindBlocks(const AlignedBox& box, double reach) const
{
    BlockRange range;
    for (int axis = 0; axis < 3; ++axis)
    {
        const auto find = [&](double place, double way) // which may be as far away as floats can tell
        {
            const double cell = std::floor((place - m_axes[axis].start) / m_axes[axis].spacing + way);
            return FindBlock(axis, static_cast<std::int32_t>(std::clamp<double>(cell, 0, m_axes[axis].count)));
        };
        range.first[axis] = find(box.min[axis], -reach);
        // A negative reach can put the end before the start; then one block remains.
        range.last[axis] = std::max(range.first[axis], find(box.max[axis], reach));
    }
    return range;
}
} // namespace Verifier::Dual
