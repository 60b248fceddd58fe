/*
 * Translates between boxes in space and blocks of grid cells, by way of the grid lines of the
 * stock's nail axes.
 */
#include "qdVerifierCore/src/triangulation/RefineBlocks.h"

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>

namespace Verifier
{
RefineBlocks::RefineBlocks(const qdvExtFieldWorkpiece& stock) : m_axes(stock.GetNailAxes())
{
    constexpr std::int32_t kLeast = 2; // cells; fewer belong to the block before them
    for (int axis = 0; axis < 3; ++axis)
        m_all.last[axis] = std::max(0, (m_axes[axis].count - kLeast - 1) / kCells);
}

RefineBlocks::Range RefineBlocks::FindBlocks(const AlignedBox& box) const
{
    Range range;
    for (int axis = 0; axis < 3; ++axis)
    {
        // Both ends go to the nearest line, so a cell that the box covers by less than half at its
        // end doesn't count.
        const std::int32_t first = SI::FindNearestLine(m_axes[axis], box.min[axis]);
        const std::int32_t end = SI::FindNearestLine(m_axes[axis], box.max[axis]);
        range.first[axis] = FindBlock(axis, first);
        // A box thinner than a cell may have both ends at the same line. It still gets one block.
        range.last[axis] = std::max(range.first[axis], FindBlock(axis, end - 1));
    }
    return range;
}

geom::TAlignedBox3<float> RefineBlocks::GetBox(const Range& range) const
{
    AlignedBox box;
    for (int axis = 0; axis < 3; ++axis)
    {
        const auto find = [&](std::int32_t block)
        {
            const std::int32_t last = m_axes[axis].count - 1;
            return m_axes[axis].GetLine(block > m_all.last[axis] ? last : std::clamp(kCells * block - kShift, 0, last));
        };
        box.min[axis] = find(range.first[axis]);
        box.max[axis] = find(range.last[axis] + 1);
    }
    return box;
}
} // namespace Verifier
