#pragma once

#include "qdVerifierCore/src/triangulation/BlockRange.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

namespace Verifier
{
class qdvExtFieldWorkpiece;

/// A stock's grid in blocks of cells: so much of it at least gets a finer grid, and loses it again. With nails along Z
/// alone they reach from the bottom to the top.
class RefineBlocks
{
public:
    using AlignedBox = geom::TAlignedBox3<float>;
    using Place = Dual::Place;

    static constexpr std::int32_t kCells = 16; ///< along each side; the outermost blocks differ a little

    using Range = Dual::BlockRange;

    RefineBlocks() = default;
    explicit RefineBlocks(const qdvExtFieldWorkpiece& stock);

    float GetSpacing() const { return m_axes[0].spacing; }
    const Range& GetAll() const { return m_all; }

    /// The block of a cell along an axis. Cells beside the grid belong to the nearest one.
    std::int32_t FindBlock(int axis, std::int32_t cell) const
    {
        return std::clamp((cell + kShift) / kCells, 0, m_all.last[axis]);
    }

    /// Those that share more than half a cell with the box.
    Range FindBlocks(const AlignedBox& box) const;

    /// Its sides lie in grid points.
    AlignedBox GetBox(const Range& range) const;

private:
    static constexpr std::int32_t kShift = 1; ///< round numbers, where walls often are, lie within blocks

    std::array<VerifierUtil::qdFieldCoordinateScaling, 3> m_axes;
    Range m_all;
};
} // namespace Verifier
