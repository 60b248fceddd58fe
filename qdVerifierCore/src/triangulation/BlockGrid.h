#pragma once

#include "qdVerifierCore/src/triangulation/BlockSurface.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

namespace Verifier::Dual
{
/// The blocks in which the surface of a stock is made. They cover its grid and a layer of cells around it.
class BlockGrid
{
public:
    explicit BlockGrid(const std::array<qdvWorkpiece::Scaling, 3>& axes) : m_axes(axes)
    {
        for (int axis = 0; axis < 3; ++axis)
            m_counts[axis] = axes[axis].count / BlockSurface::kCells + 1;
    }

    /// The places of blocks from the first to the last one, which also have numbers in the range.
    struct BlockRange
    {
        Place first;
        Place last;

        bool IsEmpty() const { return first[0] > last[0]; }
        void Extend(const Place& place)
        {
            for (int axis = 0; axis < 3; ++axis)
            {
                first[axis] = std::min(first[axis], place[axis]);
                last[axis] = std::max(last[axis], place[axis]);
            }
        }
        std::int32_t GetSize(int axis) const { return last[axis] - first[axis] + 1; }
        std::int32_t GetCount() const { return GetSize(0) * GetSize(1) * GetSize(2); }
        bool Contains(const Place& place) const
        {
            for (int axis = 0; axis < 3; ++axis)
                if (place[axis] < first[axis] || place[axis] > last[axis])
                    return false;
            return true;
        }
        std::int32_t GetNumber(const Place& p) const
        {
            return p[0] - first[0] + GetSize(0) * (p[1] - first[1] + GetSize(1) * (p[2] - first[2]));
        }
        Place GetPlace(std::int32_t number) const
        {
            return first +
                   Place{number % GetSize(0), number / GetSize(0) % GetSize(1), number / GetSize(0) / GetSize(1)};
        }
    };

    BlockRange GetAll() const { return {{0, 0, 0}, m_counts + Place{-1, -1, -1}}; }

    /// Those with the surface in a part of space.
    BlockRange FindBlocks(const geom::TAlignedBox3<float>& part) const;

    /// Where the blocks lie.
    geom::TAlignedBox3<float> GetBox(const BlockRange& range) const;

    /// What lies so many cells around the grid points of the blocks.
    geom::TAlignedBox3<float> GetSpace(const BlockRange& range, std::int32_t sight) const;

    static Place GetFirstCell(const Place& block);
    static Place FindBlock(const Place& cell);

    /// Whether also the block behind that of the cell knows it.
    static bool IsKnownToNext(const Place& cell, int axis) { return (cell[axis] + 2) % BlockSurface::kCells == 0; }

    /// The numbers of the blocks that can hold a surface: all others lie wholly inside or outside the stock, whichever
    /// nail is asked. That takes a look at each nail, while the surface takes one for each block along it.
    std::vector<std::int32_t> FindSurface(
        const qdvExtFieldWorkpiece& stock, const BlockRange& range, std::int32_t threadCount) const;

private:
    bool IsAtBorder(const Place& place) const;

    std::array<qdvWorkpiece::Scaling, 3> m_axes;
    Place m_counts;
};
} // namespace Verifier::Dual
