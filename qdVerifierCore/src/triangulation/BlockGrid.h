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

    std::int32_t GetCount() const { return m_counts[0] * m_counts[1] * m_counts[2]; }
    bool Contains(const Place& p) const { return p[0] < m_counts[0] && p[1] < m_counts[1] && p[2] < m_counts[2]; }
    std::int32_t GetBlock(const Place& p) const { return p[0] + m_counts[0] * (p[1] + m_counts[1] * p[2]); }
    Place GetPlace(std::int32_t block) const
    {
        return {block % m_counts[0], block / m_counts[0] % m_counts[1], block / m_counts[0] / m_counts[1]};
    }

    /// The places of blocks from the first to the last one.
    struct BlockRange
    {
        Place first;
        Place last;

        bool Contains(const Place& place, std::int32_t margin = 0) const
        {
            for (int axis = 0; axis < 3; ++axis)
                if (place[axis] < first[axis] - margin || place[axis] > last[axis] + margin)
                    return false;
            return true;
        }
    };

    /// The blocks in a part of space.
    BlockRange FindBlocks(const geom::TAlignedBox3<float>& part) const;

    Place GetFirstCell(std::int32_t block) const;
    std::int32_t FindBlock(const Place& cell) const;

    /// The blocks that can hold a surface: all others lie wholly inside or outside the stock, whichever nail is asked.
    /// That takes a look at each nail, while the surface takes one for each block along it.
    std::vector<std::int32_t> FindSurface(const qdvExtFieldWorkpiece& stock, std::int32_t threadCount) const;

private:
    bool IsAtBorder(const Place& place) const;

    std::array<qdvWorkpiece::Scaling, 3> m_axes;
    Place m_counts;
};
} // namespace Verifier::Dual
