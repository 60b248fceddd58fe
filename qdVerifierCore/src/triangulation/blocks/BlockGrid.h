#pragma once

#include "qdVerifierCore/src/triangulation/blocks/BlockSurface.h"
#include "qdVerifierCore/src/triangulation/blocks/EqualBlocks.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier::Dual
{
/// Whether a block of the grid, with the cells around it, lies in air or in material. Only where there is both, it can
/// have a surface.
enum class BlockContent
{
    Air,
    Material,
    Both
};
BlockContent FindContent(const qdvExtFieldWorkpiece& stock, const Place& firstPoint);

/// The blocks in which the surface of a stock is made. They cover its grid and a layer of cells around it.
class BlockGrid : public EqualBlocks
{
public:
    explicit BlockGrid(const qdvExtFieldWorkpiece& stock);

    /// The blocks that can have a piece of the surface in a box. That of a cell reaches into the cells around it.
    BlockRange FindBlocks(const AlignedBox& part) const { return EqualBlocks::FindBlocks(part, 1); }

    /// The box that the cells of the blocks fill.
    geom::TAlignedBox3<float> GetBox(const BlockRange& range) const;

    /// The box around all grid points that the blocks read, and `sight` cells more on each side.
    geom::TAlignedBox3<float> GetSpace(const BlockRange& range, std::int32_t sight) const;

    /// The first grid point that a block reads. Its own cells begin at the next one.
    static Place GetFirstPoint(const Place& block);
    static Place FindBlock(const Place& cell);

    /// Whether the next block along the axis has the vertices of this cell, too.
    static bool IsKnownToNext(const Place& cell, int axis) { return (cell[axis] + 2) % BlockSurface::kCells == 0; }

    /// The numbers, in the range, of the blocks that can have a surface.
    std::vector<std::int32_t> FindSurface(
        const qdvExtFieldWorkpiece& stock, const BlockRange& range, std::int32_t threadCount) const;
};
} // namespace Verifier::Dual
