#pragma once

#include "qdVerifierCore/src/triangulation/BlockRange.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

namespace Verifier::Dual
{
/// Divides the cells of a grid into blocks. Those beside the grid belong to the nearest one.
class GridBlocks
{
public:
    using AlignedBox = geom::TAlignedBox3<float>;
    using Axes = std::array<VerifierUtil::qdFieldCoordinateScaling, 3>;

    GridBlocks() = default;

    /// The first block begins so many cells before the grid. A few grid points at its end may belong to the block before
    /// them.
    GridBlocks(const Axes& axes, std::int32_t size, std::int32_t before, std::int32_t few = 0);

    const BlockRange& GetAll() const { return m_all; }
    std::int32_t FindBlock(int axis, std::int32_t cell) const
    {
        return std::clamp((cell + m_before) / m_size, 0, m_all.last[axis]);
    }

    /// Those that come so near to a box, in cells; or have more than that of it, if it is less than 0.
    BlockRange FindBlocks(const AlignedBox& box, double reach) const;

protected:
    Axes m_axes;

private:
    std::int32_t m_size = 1;
    std::int32_t m_before = 0;
    BlockRange m_all{};
};
} // namespace Verifier::Dual
