#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdverifiermath/Range.h"

#include <cmath>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace Verifier::SI
{
/// Where material may be around a turning axis in one slice of a board. Nails across the axis tell for each place along
/// it how far from it that is. Nails along the axis tell between which places it is, ring by ring: each ring is as wide
/// as nails are apart. Cuts narrow both, so the next ones needn't look again at what is already turned.
class qdvTurnedReach
{
public:
    /// Measures the nails when material may have come or the axis is new: the first (0) or second (1) of the grid, or
    /// that of the nails (2).
    void Update(const qdvListSurface& board, std::uint32_t axisPlace, const qdvFieldInterleaving& slice);

    double Get(std::int32_t line) const { return m_radii[line]; }

    /// Nothing is left outside the radius.
    void Lower(std::int32_t line, double radius) { m_radii[line] = radius; }

    /// Of nails along the axis, from the innermost one.
    std::vector<Range<double>>& GetRings() { return m_rings; }
    static std::size_t FindRing(double x, double y, double width)
    {
        return static_cast<std::size_t>(std::sqrt(x * x + y * y) / width);
    }

private:
    std::vector<double> m_radii;
    std::vector<Range<double>> m_rings;
    bool m_isKnown = false;
    std::uint32_t m_axisPlace = 0;
    std::uint64_t m_growthCount = 0;
};
} // namespace Verifier::SI
