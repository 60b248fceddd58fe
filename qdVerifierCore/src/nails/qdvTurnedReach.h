#pragma once

#include "qdVerifierCore/src/names/Declarations.h"

#include <cstdint>
#include <vector>

namespace Verifier::SI
{
/// How far from a turning axis material may be in one slice of a board, place by place along the axis or, where the
/// nails run along it, at all. Cuts lower it, so the next ones needn't look again at what is already turned.
class qdvTurnedReach
{
public:
    /// Measures the nails when material may have come or the axis is new: the first (0) or second (1) of the grid, or
    /// that of the nails (2).
    void Update(const qdvListSurface& board, std::uint32_t axisPlace, const qdvFieldInterleaving& slice);

    double Get(std::int32_t line) const { return m_radii[line]; }

    /// Nothing is left outside the radius.
    void Lower(std::int32_t line, double radius) { m_radii[line] = radius; }

private:
    std::vector<double> m_radii;
    std::uint32_t m_axisPlace = 0;
    std::uint64_t m_growthCount = 0;
};
} // namespace Verifier::SI
