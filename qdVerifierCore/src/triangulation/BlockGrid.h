#pragma once

#include "qdVerifierCore/src/triangulation/BlockSurface.h"
#include "qdVerifierCore/src/triangulation/GridBlocks.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier::Dual
{
/// What the nails tell of the grid points of a block and of the cells around them. Where it isn't both, there is no
/// surface.
enum class BlockContent
{
    Air,
    Material,
    Both
};
BlockContent FindContent(const qdvExtFieldWorkpiece& stock, const Place& firstPoint);

/// The blocks in which the surface of a stock is made. They cover its grid and a layer of cells around it.
class BlockGrid : public GridBlocks
{
public:
    explicit BlockGrid(const qdvExtFieldWorkpiece& stock);

    /// Those with the surface in a part of space. In a cell it reaches into those around.
    BlockRange FindBlocks(const AlignedBox& part) const { return GridBlocks::FindBlocks(part, 1); }

    /// Where the blocks lie.
    geom::TAlignedBox3<float> GetBox(const BlockRange& range) const;

    /// What lies so many cells around the grid points of the blocks.
    geom::TAlignedBox3<float> GetSpace(const BlockRange& range, std::int32_t sight) const;

    /// Of those that a block reads. Its own cells begin at the next one.
    static Place GetFirstPoint(const Place& block);
    static Place FindBlock(const Place& cell);

    /// Whether also the block behind that of the cell knows it.
    static bool IsKnownToNext(const Place& cell, int axis) { return (cell[axis] + 2) % BlockSurface::kCells == 0; }

    /// The numbers of the blocks that can hold a surface.
    std::vector<std::int32_t> FindSurface(
        const qdvExtFieldWorkpiece& stock, const BlockRange& range, std::int32_t threadCount) const;
};
} // namespace Verifier::Dual
