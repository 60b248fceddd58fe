#pragma once

#include "qdVerifierCore/src/triangulation/blocks/EqualBlocks.h"

namespace Verifier
{
class qdvExtFieldWorkpiece;

/// The blocks of a stock that can get a finer grid, and lose it again. If the stock has nails along Z alone, each block
/// reaches from the bottom to the top.
class RefineBlocks : public Dual::EqualBlocks
{
public:
    using Place = Dual::Place;

    static constexpr std::int32_t kCells = 16; ///< along each side; the outermost blocks differ a little

    using Range = Dual::BlockRange;

    RefineBlocks() = default;
    explicit RefineBlocks(const qdvExtFieldWorkpiece& stock);

    float GetSpacing() const { return m_axes[0].spacing; }

    /// The blocks that share more than half a cell with the box.
    Range FindBlocks(const AlignedBox& box) const { return EqualBlocks::FindBlocks(box, -0.5); }

    /// The box of some blocks. Its sides lie in grid points.
    AlignedBox GetBox(const Range& range) const;

private:
    static constexpr std::int32_t kShift = 1; ///< so that round numbers, where walls often are, lie within blocks
    static constexpr std::int32_t kFew = 3;   ///< grid points at the end that are no block of their own
};
} // namespace Verifier
