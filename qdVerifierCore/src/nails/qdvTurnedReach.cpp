/*
 * Records how far the stock reaches from a turning axis, as a radius for each column or row of
 * nails if the axis lies along the grid, or as a range of heights for each ring if it runs along
 * the nails. The result is kept until the axis, the slice or the board's growth count changes; a
 * cut that leaves the count alone doesn't renew it.
 */
#include "qdVerifierCore/src/nails/qdvTurnedReach.h"

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/qdvListSurface.h"

#include <algorithm>
#include <cmath>

namespace Verifier::SI
{
void qdvTurnedReach::Update(const qdvListSurface& board, std::uint32_t axisPlace, const qdvFieldInterleaving& slice)
{
    const std::uint64_t growthCount = board.GetGrowthCount();
    if (m_isKnown && m_axisPlace == axisPlace && m_slice == slice && m_growthCount == growthCount)
        return;
    m_isKnown = true;
    m_axisPlace = axisPlace;
    m_slice = slice;
    m_growthCount = growthCount;
    const qdvListSurface::Scaling& columns = board.GetFirstAxis();
    const qdvListSurface::Scaling& rows = board.GetSecondAxis();
    // Rows outside the slice and places without material keep radius 0.
    m_radii.assign(axisPlace == 0 ? columns.count : axisPlace == 1 ? rows.count : 0, 0);
    m_rings.clear();
    ForRowsOfSlice(rows, slice, {0, rows.count - 1},
        [&](std::int32_t j, float y)
        {
            for (std::int32_t i = 0; i < columns.count; ++i)
            {
                const qdvNail& nail = board.GetNail(i, j);
                if (nail.empty())
                    continue;
                const double x = columns.GetCoordinate(i);
                const double low = static_cast<double>(nail.front().height) + board.GetBase();
                const double high = static_cast<double>(nail.back().height) + board.GetBase();
                if (axisPlace == 2)
                {
                    const std::size_t ring = FindRing(std::sqrt(x * x + double(y) * y), columns.spacing);
                    // New rings start with an inverted range, which the first nail replaces;
                    // std::max keeps the list from shrinking.
                    m_rings.resize(std::max(m_rings.size(), ring + 1), {3e38, -3e38});
                    m_rings[ring] = {std::min(m_rings[ring].first, low), std::max(m_rings[ring].last, high)};
                    continue;
                }
                double& radius = m_radii[axisPlace == 0 ? i : j];
                // A nail is farthest from the axis at one of its ends: heights -3 and 4 at a
                // distance of 3 give a radius of 5.
                radius = std::max(
                    radius, std::hypot(std::max(std::abs(low), std::abs(high)), axisPlace == 0 ? double(y) : x));
            }
        });
}
} // namespace Verifier::SI
