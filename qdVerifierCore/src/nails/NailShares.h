#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

#include <array>
#include <utility>
#include <vector>

namespace Verifier
{
/// How much of a stock its nails stand for, in cells of their grid: each place belongs to the nail next to it. Nails
/// outside of the stock's space have no material and stand for nothing; those beside them reach up to its faces.
class NailShares
{
public:
    using Scaling = VerifierUtil::qdFieldCoordinateScaling;
    using Lines = std::vector<float>; ///< of an axis

    NailShares() = default;

    /// Axes without nails have no lines.
    NailShares(const std::array<Scaling, 3>& axes, const geom::TAlignedBox3<float>& space);

    const Lines& GetLines(std::uint32_t axis) const { return m_lines[axis]; }

    /// Of the nail (i, j) of a direction.
    float Get(std::uint32_t direction, std::uint32_t i, std::uint32_t j) const
    {
        return m_lines[(direction + 1) % 3][i] * m_lines[(direction + 2) % 3][j];
    }

    /// From where to where along an axis there is what the nails of a line stand for.
    std::pair<float, float> GetReach(std::uint32_t axis, std::int32_t line) const;

private:
    std::array<Scaling, 3> m_axes;
    geom::TAlignedBox3<float> m_space;
    std::array<Lines, 3> m_lines;
};
} // namespace Verifier
