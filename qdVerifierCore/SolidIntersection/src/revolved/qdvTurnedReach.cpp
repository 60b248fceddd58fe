/*
 * Finds, for each column or row of nails along a turning axis, how far the board reaches from that
 * axis. The axis runs through coordinate 0 of the other direction and through height 0 once the
 * base is added.
 */
#include "qdVerifierCore/SolidIntersection/src/revolved/qdvTurnedReach.h"

#include "qdVerifierCore/SolidIntersection/src/GridRows.h"
#include "qdVerifierCore/src/workpiece/qdvListSurface.h"

#include <algorithm>
#include <cmath>

namespace Verifier::SI
{
void qdvTurnedReach::Update(const qdvListSurface& board, std::uint32_t axisPlace, const qdvFieldInterleaving& slice)
{
    const std::uint64_t growthCount = board.GetGrowthCount();
    // The radii are kept until the axis or the board's growth count changes, as the scan below
    // visits every nail of the slice.
    if (!m_radii.empty() && m_axisPlace == axisPlace && m_growthCount == growthCount)
        return;
    m_axisPlace = axisPlace;
    m_growthCount = growthCount;
    const qdvListSurface::Scaling& columns = board.GetFirstAxis();
    const qdvListSurface::Scaling& rows = board.GetSecondAxis();
    m_radii.assign(axisPlace == 0 ? columns.count : rows.count, 0);
    ForRowsOfSlice(rows, slice, {0, rows.count - 1},
        [&](std::int32_t j, float)
        {
            for (std::int32_t i = 0; i < columns.count; ++i)
            {
                const qdvNail& nail = board.GetNail(i, j);
                if (nail.empty())
                    continue;
                // The point of a nail farthest from the axis is one of its two outer ends, so gaps
                // between don't matter. Ends at -3 and 2 give 3, and with 4 beside the axis the
                // radius is 5.
                const double height = std::max(std::abs(static_cast<double>(nail.front().height) + board.GetBase()),
                    std::abs(static_cast<double>(nail.back().height) + board.GetBase()));
                const double beside = axisPlace == 0 ? rows.GetCoordinate(j) : columns.GetCoordinate(i);
                double& radius = m_radii[axisPlace == 0 ? i : j];
                radius = std::max(radius, std::hypot(height, beside));
            }
        });
}
} // namespace Verifier::SI
