#pragma once

#include "qdVerifierCore/src/triangulation/GridBlocks.h"

namespace Verifier
{
class qdvExtFieldWorkpiece;

/// A stock's grid in blocks of cells: so much of it at least gets a finer grid, and loses it again. With nails along Z
/// alone they reach from the bottom to the top.
class RefineBlocks : public Dual::GridBlocks
{
public:
    using Place = Dual::Place;

    static constexpr std::int32_t kCells = 16; ///< along each side; the outermost blocks differ a little

    using Range = Dual::BlockRange;

    RefineBlocks() = default;
    explicit RefineBlocks(const qdvExtFieldWorkpiece& stock);

    float GetSpacing() const { return m_axes[0].spacing; }

    /// Those that share more than half a cell with the box.
    Range FindBlocks(const AlignedBox& box) const { return GridBlocks::FindBlocks(box, -0.5); }

    /// Its sides lie in grid points.
    AlignedBox GetBox(const Range& range) const;

private:
    static constexpr std::int32_t kShift = 1; ///< round numbers, where walls often are, lie within blocks
    static constexpr std::int32_t kFew = 3;   ///< grid points at the end that are no block of their own
};
} // namespace Verifier
