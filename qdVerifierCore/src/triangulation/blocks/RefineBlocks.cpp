/*
 * Divides the nail axes of a stock into blocks and turns ranges of blocks into boxes.
 */
#include "qdVerifierCore/src/triangulation/blocks/RefineBlocks.h"

#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

namespace Verifier
{
RefineBlocks::RefineBlocks(const qdvExtFieldWorkpiece& stock) : EqualBlocks(stock.GetNailAxes(), kCells, kShift, kFew)
{
}

geom::TAlignedBox3<float> RefineBlocks::GetBox(const Range& range) const
{
    AlignedBox box;
    for (int axis = 0; axis < 3; ++axis)
    {
        const auto find = [&](std::int32_t block)
        {
            // Block 0 starts at point 0 instead of -1, and block 2 at 31. Behind the last block
            // comes the last point, so the box includes leftover points.
            const std::int32_t last = m_axes[axis].count - 1;
            return m_axes[axis].GetLine(
                block > GetAll().last[axis] ? last : std::clamp(kCells * block - kShift, 0, last));
        };
        box.min[axis] = find(range.first[axis]);
        box.max[axis] = find(range.last[axis] + 1);
    }
    return box;
}
} // namespace Verifier
