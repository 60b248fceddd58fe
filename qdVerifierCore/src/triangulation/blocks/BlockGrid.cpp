/*
 * Lays blocks over the stock's grid and finds out which of them can hold a surface. Block 0 begins
 * at cell -1, and each block reads one grid point before its own cells, so the index formulas here
 * must agree on these shifts. FindSurface asks FindContent about each block of a range in parallel
 * and keeps those that have both air and material.
 */
#include "qdVerifierCore/src/triangulation/blocks/BlockGrid.h"

#include "foundation/ParallelFor.h"
#include "qdVerifierCore/src/triangulation/crossings/BlockCrossings.h"

#include <algorithm>
#include <optional>

namespace Verifier::Dual
{
namespace
{
constexpr std::int32_t kCells = BlockSurface::kCells;

/// Returns what a nail has between two heights.
BlockContent GetContent(std::span<const qdvSurfaceElement> nail, float low, float high)
{
    // Entries are pairs of a lower and an upper end, in ascending order, so the first pair that
    // reaches up to `low` decides. With pairs 2 to 5 and 8 to 9, heights 3 to 4 give Material, 6
    // to 7 Air and 4 to 6 Both. An end exactly at `low` or `high` counts as Both.
    for (std::size_t entry = 0; entry + 1 < nail.size(); entry += 2)
        if (nail[entry + 1].height >= low)
            return nail[entry].height > high                                   ? BlockContent::Air
                   : nail[entry].height < low && nail[entry + 1].height > high ? BlockContent::Material
                                                                               : BlockContent::Both;
    return BlockContent::Air;
}
} // namespace

BlockGrid::BlockGrid(const qdvExtFieldWorkpiece& stock) : EqualBlocks(BlockCrossings::GetAxes(stock), kCells, 1) {}

geom::TAlignedBox3<float> BlockGrid::GetBox(const BlockRange& range) const
{
    geom::TAlignedBox3<float> box;
    for (int axis = 0; axis < 3; ++axis)
    {
        // Cell c lies between points c and c + 1, and `last` is inclusive, so neighbouring blocks
        // share the plane where their boxes meet.
        box.min[axis] = m_axes[axis].GetCoordinate(kCells * range.first[axis] - 1);
        box.max[axis] = m_axes[axis].GetCoordinate(kCells * (range.last[axis] + 1) - 1);
    }
    return box;
}

geom::TAlignedBox3<float> BlockGrid::GetSpace(const BlockRange& range, std::int32_t sight) const
{
    geom::TAlignedBox3<float> space;
    for (int axis = 0; axis < 3; ++axis)
    {
        // With a sight of 0, this is one point below the box of the cells, while the upper sides
        // are the same.
        space.min[axis] = m_axes[axis].GetCoordinate(kCells * range.first[axis] - 2 - sight);
        space.max[axis] = m_axes[axis].GetCoordinate(kCells * (range.last[axis] + 1) - 1 + sight);
    }
    return space;
}

Place BlockGrid::GetFirstPoint(const Place& block)
{
    return {kCells * block[0] - 2, kCells * block[1] - 2, kCells * block[2] - 2};
}

Place BlockGrid::FindBlock(const Place& cell)
{
    // Adding 1 brings cell -1 into block 0. The division cuts towards zero, so the result holds
    // only for cells from -1 on.
    return {(cell[0] + 1) / kCells, (cell[1] + 1) / kCells, (cell[2] + 1) / kCells};
}

std::vector<std::int32_t> BlockGrid::FindSurface(
    const qdvExtFieldWorkpiece& stock, const BlockRange& range, std::int32_t threadCount) const
{
    // Holds char, not bool: a vector of bool packs its elements into bits, and threads writing
    // neighbouring ones would disturb each other.
    std::vector<char> hasSurface(range.GetCount());
    misc::ParallelFor(
        range.GetCount(),
        [&](std::int32_t i)
        { hasSurface[i] = FindContent(stock, GetFirstPoint(range.GetPlace(i))) == BlockContent::Both; },
        threadCount);
    // Collected after the parallel part, so the numbers ascend whatever the thread count.
    std::vector<std::int32_t> blocks;
    for (std::int32_t i = 0; i < range.GetCount(); ++i)
        if (hasSurface[i])
            blocks.push_back(i);
    return blocks;
}

BlockContent FindContent(const qdvExtFieldWorkpiece& stock, const Place& firstPoint)
{
    constexpr std::int32_t kSide = PlaceSet::kSide;
    const auto axes = BlockCrossings::GetAxes(stock);
    std::optional<UprightNails> uprightNails; // as the surface sees them
    if (!stock.HasLevelNails())
        uprightNails.emplace(stock);
    std::optional<BlockContent> content;
    // The first answer is taken as it is, any different one turns it into Both, and Both stays.
    const auto add = [&content](BlockContent more)
    { content = content && *content != more ? BlockContent::Both : more; };
    // Points outside the grid count as air, so material that reaches the grid's end still gives
    // Both.
    for (int axis = 0; axis < 3; ++axis)
        if (firstPoint[axis] < 0 || firstPoint[axis] + kSide > axes[axis].count)
            add(BlockContent::Air); // behind the last nails
    for (const qdvListSurface& board : stock.GetSurfaces())
    {
        const auto axis = static_cast<int>(board.GetDirection());
        const auto getHeight = [&](std::int32_t point)
        { return axes[axis].GetCoordinate(firstPoint[axis] + point) - board.GetBase(); };
        // Heights are taken one point beyond those read on either side, and relative to the
        // board's base, as its nails store them.
        const float low = getHeight(-1);
        const float high = getHeight(kSide);
        const qdvNail& fullNail = board.GetFullNail();
        const BlockContent ofFullNail = GetContent({fullNail.begin(), fullNail.end()}, low, high);
        const std::int32_t firstI = firstPoint[(axis + 1) % 3];
        const std::int32_t firstJ = firstPoint[(axis + 2) % 3];
        for (std::int32_t j = std::max(firstJ, 0); j < std::min(firstJ + kSide, board.GetSecondAxis().count); ++j)
            for (std::int32_t i = std::max(firstI, 0); i < std::min(firstI + kSide, board.GetFirstAxis().count); ++i)
            {
                const qdvNail& nail = board.GetNail(i, j);
                __builtin_prefetch(board.FindNail(i, j + 1).begin()); // their points lie anywhere
                add(uprightNails    ? GetContent(uprightNails->Get(i, j), low, high)
                    : nail.IsView() ? ofFullNail
                                    : GetContent({nail.begin(), nail.end()}, low, high));
                if (content == BlockContent::Both)
                    return BlockContent::Both;
            }
    }
    // Nothing was added if, for example, the stock has no boards and the block lies within the
    // grid.
    return content.value_or(BlockContent::Air);
}
} // namespace Verifier::Dual
