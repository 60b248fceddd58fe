/*
 * Divides the grid of a stock into blocks of cells and finds those that the surface passes
 * through. `FindBlocks` leads from a box in space to a range of blocks, `GetBox` and `GetSpace`
 * lead back. `FindSurface` walks along the nails of all boards and notes for the blocks beside
 * them whether they meet material, air or both. Cells are counted from -1, one before the first
 * grid point, which is why the conversions between cells and blocks shift by one.
 */
#include "qdVerifierCore/src/triangulation/BlockGrid.h"

#include "foundation/ParallelFor.h"
#include "qdVerifierCore/src/triangulation/UprightNails.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <optional>

namespace Verifier::Dual
{
namespace
{
constexpr std::int32_t kCells = BlockSurface::kCells;

// What a block holds.
constexpr std::uint8_t kMaterial = 1;
constexpr std::uint8_t kAir = 2;

// Both ends belong to it; it is empty when the last lies before the first.
struct Range
{
    std::int32_t first;
    std::int32_t last;
};

/// Those of the blocks that read a grid point: they overlap by two.
Range FindReaders(std::int32_t point, const Range& blocks)
{
    // Block b reads the points from kCells * b - 2 to kCells * (b + 1) - 1. If kCells were 8,
    // block 0 would end at point 7 and block 1 begin at 6: points 6 and 7 have two readers, point
    // 8 has one.
    const std::int32_t last = (point + 2) / kCells;
    const std::int32_t first = (point + 2) % kCells < 2 ? last - 1 : last;
    return {std::max(first, blocks.first), std::min(last, blocks.last)};
}

/// Calls `use(block, content)` for blocks along a nail. The grid begins so far below the heights of nails.
template <class Use>
void ForEachBlock(
    std::span<const qdvSurfaceElement> nail, float spacing, float depth, const Range& blocks, const Use& use)
{
    // The elements come in pairs, the start and the end of a stretch of material, from low to
    // high. Blocks go up as well, so one pass over the nail is enough.
    const qdvSurfaceElement* entry = nail.data();
    const qdvSurfaceElement* const end = entry + nail.size();
    for (std::int32_t block = blocks.first; block <= blocks.last; ++block)
    {
        // Both limits lie one step beyond the points that the block reads.
        const float low = static_cast<float>(kCells * block - 3) * spacing - depth;
        const float high = static_cast<float>(kCells * (block + 1)) * spacing - depth;
        while (entry != end && entry[1].height < low)
            entry += 2;
        // The first stretch that isn't wholly below decides: none, or one that begins above the
        // block, means air, one that covers the block from end to end means material, and anything
        // else means both.
        if (entry == end || entry->height > high)
            use(block, kAir);
        else if (entry->height < low && entry[1].height > high)
            use(block, kMaterial);
        else
            use(block, kAir | kMaterial);
    }
}
} // namespace

/// The surface in a cell reaches into those around it.
BlockRange BlockGrid::FindBlocks(const geom::TAlignedBox3<float>& part) const
{
    BlockRange range;
    for (int axis = 0; axis < 3; ++axis)
    {
        const auto find = [&](double coordinate, double way) // which may be as far away as floats can tell
        {
            // Clamped while still a double, because a value too large for the integer would make
            // the cast undefined. The lower limit of -1 also keeps the sum below from getting
            // negative, where the division would round the wrong way.
            const double cell = std::floor((coordinate - m_axes[axis].start) / m_axes[axis].spacing) + way;
            const double last = kCells * (m_all.last[axis] + 1) - 2;
            return (static_cast<std::int32_t>(std::clamp(cell, -1.0, last)) + 1) / kCells;
        };
        range.first[axis] = find(part.min[axis], -1);
        range.last[axis] = find(part.max[axis], 1);
    }
    return range;
}

geom::TAlignedBox3<float> BlockGrid::GetBox(const BlockRange& range) const
{
    geom::TAlignedBox3<float> box;
    for (int axis = 0; axis < 3; ++axis)
    {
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
        // One step lower than the box, as blocks read a point before their first cell; `sight`
        // widens this on both sides.
        space.min[axis] = m_axes[axis].GetCoordinate(kCells * range.first[axis] - 2 - sight);
        space.max[axis] = m_axes[axis].GetCoordinate(kCells * (range.last[axis] + 1) - 1 + sight);
    }
    return space;
}

Place BlockGrid::GetFirstCell(const Place& block)
{
    return {kCells * block[0] - 1, kCells * block[1] - 1, kCells * block[2] - 1};
}

Place BlockGrid::FindBlock(const Place& cell)
{
    // Undoes `GetFirstCell` for cells from -1 on: with 8 cells to a block, cell 6 is in block 0
    // and cell 7 in block 1.
    return {(cell[0] + 1) / kCells, (cell[1] + 1) / kCells, (cell[2] + 1) / kCells};
}

std::vector<std::int32_t> BlockGrid::FindSurface(
    const qdvExtFieldWorkpiece& stock, const BlockRange& range, std::int32_t threadCount) const
{
    // Blocks at the border would read points that don't exist, so the range is cut to those of the
    // board.
    const auto findPoints = [&](int axis, std::int32_t count) {
        return Range{std::max(kCells * range.first[axis] - 2, 0), std::min(kCells * (range.last[axis] + 1), count) - 1};
    };
    const auto getBlocks = [&](int axis) { return Range{range.first[axis], range.last[axis]}; };
    std::vector<std::uint8_t> contents(range.GetCount());
    const auto add = [&](const Place& place, std::uint8_t content)
    {
        // Rows run in parallel and share blocks, hence the atomic access. Flags are only ever
        // added, so relaxed order will do, and the load before it spares a write when they are
        // already there.
        const std::atomic_ref all(contents[range.GetNumber(place)]);
        if ((all.load(std::memory_order_relaxed) & content) != content)
            all.fetch_or(content, std::memory_order_relaxed);
    };
    for (const qdvListSurface& board : stock.GetSurfaces())
    {
        const auto axis = static_cast<int>(board.GetDirection());
        const int next = (axis + 1) % 3;
        const int last = (axis + 2) % 3;
        const Range readColumns = findPoints(next, board.GetFirstAxis().count);
        const Range readRows = findPoints(last, board.GetSecondAxis().count);
        const auto readRow = [&](std::int32_t row)
        {
            const std::int32_t j = readRows.first + row;
            const Range rows = FindReaders(j, getBlocks(last));
            std::optional<UprightNails> uprightNails; // as the surface sees them
            if (!stock.HasLevelNails())
                uprightNails.emplace(stock);
            for (std::int32_t i = readColumns.first; i <= readColumns.last; ++i)
            {
                const Range columns = FindReaders(i, getBlocks(next));
                const qdvNail& nail = board.GetNail(i, j);
                ForEachBlock(uprightNails ? uprightNails->Get(i, j) : UprightNails::Points(nail.begin(), nail.end()),
                    m_axes[axis].spacing, board.GetBase() - m_axes[axis].start, getBlocks(axis),
                    [&](std::int32_t block, std::uint8_t content)
                    {
                        Place place;
                        place[axis] = block;
                        // A nail near the border between blocks counts for those on both sides, up
                        // to four in all.
                        for (place[last] = rows.first; place[last] <= rows.last; ++place[last])
                            for (place[next] = columns.first; place[next] <= columns.last; ++place[next])
                                add(place, content);
                    });
            }
        };
        misc::ParallelFor(readRows.last - readRows.first + 1, readRow, threadCount);
    }

    std::vector<std::int32_t> blocks;
    // Both flags mean that the surface is inside. Material alone counts just at the border of the
    // grid, and air alone never does. The numbers returned are those within the range.
    for (std::int32_t i = 0; i < range.GetCount(); ++i)
        if (contents[i] == (kMaterial | kAir) || (contents[i] == kMaterial && IsAtBorder(range.GetPlace(i))))
            blocks.push_back(i);
    return blocks;
}

/// There is air behind the last nails.
bool BlockGrid::IsAtBorder(const Place& place) const
{
    return std::ranges::min(place) == 0 || place[0] == m_all.last[0] || place[1] == m_all.last[1] ||
           place[2] == m_all.last[2];
}
} // namespace Verifier::Dual
