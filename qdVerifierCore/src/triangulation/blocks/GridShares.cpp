/*
 * Decides which grid shows the surface where a coarse stock and its finer parts meet, and converts
 * places between their grids. Places are counted from the first point of the whole grid and
 * shifted by powers of two, which also leads from a cell to its block and so to its owner. Finer
 * grids have higher numbers, so the highest owner around an edge or a point decides there.
 * Crossings and border cells are made on demand, by several threads if need be, and kept as long
 * as the object lives.
 */
#include "qdVerifierCore/src/triangulation/blocks/GridShares.h"

#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "qdVerifierCore/src/triangulation/blocks/BlockGrid.h"
#include "qdVerifierCore/src/triangulation/blocks/BorderCell.h"
#include "qdVerifierCore/src/triangulation/crossings/BlockCrossings.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace Verifier::Dual
{
GridShares::GridShares(
    qdvExtFieldWorkpiece& whole, const FineParts& parts, qdKinetraVerifierProgressHandler* interruption)
    : m_parts(parts), m_interruption(interruption)
{
    const auto axes = BlockCrossings::GetAxes(whole);
    m_grids.push_back({&whole, 0, {}});
    for (const FineParts::Part& part : m_parts.Get())
    {
        const auto own = BlockCrossings::GetAxes(*part.stock);
        // The factor must be a power of two, as its trailing zero bits become the shift: 4 gives
        // 2.
        Grid& grid =
            m_grids.emplace_back(part.stock.Get(), std::countr_zero(static_cast<std::uint32_t>(part.factor)), Place());
        // Rounded, since a division of floats may just miss the whole number. A part that starts
        // 10 beyond the whole grid, with a spacing of 0.25, gets 40.
        for (int axis = 0; axis < 3; ++axis)
            grid.firstPoint[axis] =
                static_cast<std::int32_t>(std::lround((own[axis].start - axes[axis].start) / own[axis].spacing));
    }
}

GridShares::~GridShares() = default;

// The shift rounds down to a cell of the whole grid. With a first point of 40 and a shift of 2,
// cell 5 becomes 45 >> 2 = 11.
std::int32_t GridShares::FindBlock(std::int32_t grid, int axis, std::int32_t cell) const
{
    return m_parts.GetBlocks().FindBlock(axis, (cell + m_grids[grid].firstPoint[axis]) >> m_grids[grid].shift);
}

GridShares::Owners GridShares::FindOwners(std::int32_t grid, const Place& firstCell, const Place& lastCell) const
{
    const auto findBlock = [&](const Place& cell) -> Place {
        return {FindBlock(grid, 0, cell[0]), FindBlock(grid, 1, cell[1]), FindBlock(grid, 2, cell[2])};
    };
    const RefineBlocks::Range blocks{findBlock(firstCell), findBlock(lastCell)};
    const std::int32_t owner = m_parts.FindOwner(blocks.first);
    if (blocks.GetCount() == 1) // as nearly always
        return {owner == grid, owner != grid, owner};
    Owners owners;
    blocks.ForEach(
        [&](const Place& block)
        {
            const std::int32_t owner = m_parts.FindOwner(block);
            (owner == grid ? owners.hasOwn : owners.hasOthers) = true;
            owners.finest = std::max(owners.finest, owner);
        });
    return owners;
}

// The range starts one cell before the first block, so a block that its own grid shows is still
// mixed if another grid shows the cells next to it.
GridShares::Content GridShares::FindContent(std::int32_t grid, const Place& firstBlock, const Place& lastBlock) const
{
    constexpr std::int32_t kEnd = PlaceSet::kSide;
    const Owners owners = FindOwners(grid, BlockGrid::GetFirstPoint(firstBlock) + Place{-1, -1, -1},
        BlockGrid::GetFirstPoint(lastBlock) + Place{kEnd, kEnd, kEnd});
    return !owners.hasOthers ? Content::Own : owners.hasOwn ? Content::Mixed : Content::Foreign;
}

// Four cells surround an edge. For one along x at {5, 5, 5}, they reach from {5, 4, 4} to {5, 5,
// 5}.
std::int32_t GridShares::FindOwner(const Cell& edge, int axis) const
{
    Place first = edge.place;
    --first[(axis + 1) % 3];
    --first[(axis + 2) % 3];
    return FindOwners(edge.grid, first, edge.place).finest;
}

// Looks at the cell and its 26 neighbours. A cell that its own grid shows counts only if a finer
// grid is near; beside a coarser one, the cells beyond the border count instead.
bool GridShares::IsAtBorder(const Cell& cell) const
{
    const Owners owners = FindOwners(cell.grid, cell.place + Place{-1, -1, -1}, cell.place + Place{1, 1, 1});
    return owners.hasOwn && owners.hasOthers &&
           (owners.finest > cell.grid || !FindOwners(cell.grid, cell.place, cell.place).hasOwn);
}

bool GridShares::IsNeeded(const Cell& cell) const
{
    const std::int32_t owner = FindOwners(cell.grid, cell.place, cell.place).finest;
    // If the owner is finer, it also owns the edges of the cell, so this grid has no polygons
    // there.
    return owner == cell.grid || (owner < cell.grid && IsAtBorder(cell));
}

/// A point of a grid in a finer one, or a cell in one that isn't finer.
Place GridShares::Convert(std::int32_t from, std::int32_t to, const Place& place) const
{
    const int shift = m_grids[to].shift - m_grids[from].shift;
    Place converted;
    for (int axis = 0; axis < 3; ++axis)
    {
        // With a first point of 40 and a shift of 2, cell 12 of the whole grid becomes 48 - 40 =
        // 8, and cells 8 to 11 lead back to 12.
        const std::int32_t all = place[axis] + m_grids[from].firstPoint[axis];
        converted[axis] = (shift < 0 ? all >> -shift : all << shift) - m_grids[to].firstPoint[axis];
    }
    return converted;
}

GridShares::Cell GridShares::FindShown(const Cell& cell) const
{
    const std::int32_t owner = FindOwners(cell.grid, cell.place, cell.place).finest;
    return owner == cell.grid ? cell : Cell{owner, Convert(cell.grid, owner, cell.place)};
}

GridShares::Parts GridShares::Divide(const Cell& place, std::int32_t grid) const
{
    return {{grid, Convert(place.grid, grid, place.place)}, 1 << (m_grids[grid].shift - m_grids[place.grid].shift)};
}

void GridShares::TakeCommonPoints(std::int32_t grid, const Place& firstPoint, PlaceSet& inside) const
{
    std::array<PlaceSet::Row, 3> borders{}; // where blocks meet along each axis
    for (int axis = 0; axis < 3; ++axis)
        for (std::int32_t i = 0; i < PlaceSet::kSide; ++i)
            if (const std::int32_t cell = firstPoint[axis] + i;
                FindBlock(grid, axis, cell - 1) != FindBlock(grid, axis, cell))
                borders[axis] |= PlaceSet::Row(1) << i;

    // No grid has the number -1, so the first point fetches its block. Later ones reuse it,
    // without lock or search, until the block changes.
    Cell block{-1, {}};
    const BlockCrossings* ofBlock = nullptr;
    const auto isInside = [&](const Cell& point)
    {
        if (std::ranges::min(point.place) < 0)
            return false;
        if (const Cell found{point.grid, BlockGrid::GetFirstPoint(BlockGrid::FindBlock(point.place))}; found != block)
            ofBlock = &GetCrossings(block = found);
        return ofBlock->IsInside(point.place - block.place);
    };
    // Owners are those of the cells on both sides of a point, so they change at a border and once
    // more behind it: for a border at 5, they are looked up at 0, 5 and 6.
    const PlaceSet::Row changes = borders[0] | borders[0] << 1 | 1; // of the owners along x
    Owners owners;
    for (std::int32_t z = 0; z < PlaceSet::kSide; ++z)
        for (std::int32_t y = 0; y < PlaceSet::kSide; ++y)
            ForEachPlace(((borders[1] >> y | borders[2] >> z) & 1) != 0 ? ~PlaceSet::Row(0) : borders[0],
                [&](std::int32_t x)
                {
                    const Place point = firstPoint + Place{x, y, z};
                    if ((changes >> x & 1) != 0)
                        owners = FindOwners(grid, point + Place{-1, -1, -1}, point);
                    // What remains has a finer owner, so crossings only ask for those of finer
                    // grids, and that comes to an end.
                    if (!owners.hasOwn || owners.finest == grid)
                        return;
                    if (isInside({owners.finest, Convert(grid, owners.finest, point)}))
                        inside.Add({x, y, z});
                    else
                        inside.Remove({x, y, z});
                });
}

template <class Value, class Make>
const Value& GridShares::GetKnown(
    std::map<Cell, std::unique_ptr<Value>>& known, const Cell& place, const Make& make) const
{
    {
        const std::lock_guard lock(m_mutex);
        if (const auto found = known.find(place); found != known.end())
            return *found->second;
    }
    if (m_interruption && m_interruption->IsAborted())
        throw qdAbortedOperationException();
    // Made without the lock, so that other threads go on and the maker itself may ask for finer
    // blocks; one thread can't lock this mutex twice.
    std::unique_ptr<Value> made(new Value(make())); // in place, as it is large
    const std::lock_guard lock(m_mutex);
    // If another thread was faster, its value stays and this one is dropped. References stay
    // valid, as the map holds pointers and nothing is erased.
    return *known.try_emplace(place, std::move(made)).first->second;
}

const BlockCrossings& GridShares::GetCrossings(const Cell& block) const
{
    const GridShare share{this, block.grid};
    return GetKnown(
        m_blocks, block, [&] { return BlockCrossings(GetStock(block.grid), block.place, nullptr, &share); });
}

const BlockCrossings& GridShares::FindCrossings(const Cell& cell) const
{
    return GetCrossings({cell.grid, BlockGrid::GetFirstPoint(BlockGrid::FindBlock(cell.place))});
}

const BorderCell& GridShares::FindBorderCell(const Cell& cell) const
{
    return GetKnown(m_borderCells, cell, [&] { return BorderCell(*this, cell); });
}
} // namespace Verifier::Dual
