#pragma once

#include "qdVerifierCore/src/triangulation/blocks/BlockRange.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

namespace Verifier::Dual
{
/// Divides the cells of a grid into blocks of the same size. Cells beside the grid belong to the nearest block.
class EqualBlocks
{
public:
    using AlignedBox = geom::TAlignedBox3<float>;
    using Axes = std::array<VerifierUtil::qdFieldCoordinateScaling, 3>;

    EqualBlocks() = default;

    /// `before`: so many cells before the grid the first block begins. `few`: so many grid points at the end of the
    /// grid make no block of their own, but belong to the one before.
    EqualBlocks(const Axes& axes, std::int32_t size, std::int32_t before, std::int32_t few = 0);

    const BlockRange& GetAll() const { return m_all; }
    std::int32_t FindBlock(int axis, std::int32_t cell) const
    {
        return std::clamp((cell + m_before) / m_size, 0, m_all.last[axis]);
    }

    /// The blocks that are no farther than `reach` cells from a box. With a negative reach, those that share more than
    /// that many cells with it.
    BlockRange FindBlocks(const AlignedBox& box, double reach) const;

protected:
    Axes m_axes;

private:
    std::int32_t m_size = 1;
    std::int32_t m_before = 0;
    BlockRange m_all{};
};
} // namespace Verifier::Dual
