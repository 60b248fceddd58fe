#pragma once

#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdverifiermath/Range.h"

#include <cmath>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace Verifier::SI
{
/// Remembers how far material may extend around a turning axis, for the nails of one slice. Each cut lowers these
/// limits, so the next cuts can skip what is already turned.
///
/// For nails across the axis it stores the greatest distance from the axis, for each grid line across it. For nails
/// along the axis, it stores the range of material along the axis, for rings that are as wide as the distance between
/// nails.
class qdvTurnedReach
{
public:
    /// Measures the nails again if they may have got material, or if the axis or the slice has changed. `axisPlace` is
    /// 0 for the first axis of the grid, 1 for the second, and 2 for an axis along the nails.
    void Update(const qdvListSurface& board, std::uint32_t axisPlace, const qdvFieldInterleaving& slice);

    double Get(std::int32_t line) const { return m_radii[line]; }

    /// To be called when no material is left outside of a radius.
    void Lower(std::int32_t line, double radius) { m_radii[line] = radius; }

    /// For nails along the axis: the range of material in each ring, starting at the axis.
    std::vector<Range<double>>& GetRings() { return m_rings; }
    static std::size_t FindRing(double radius, double width) { return static_cast<std::size_t>(radius / width); }

private:
    std::vector<double> m_radii;
    std::vector<Range<double>> m_rings;
    bool m_isKnown = false;
    std::uint32_t m_axisPlace = 0;
    qdvFieldInterleaving m_slice;
    std::uint64_t m_growthCount = 0;
};
} // namespace Verifier::SI
