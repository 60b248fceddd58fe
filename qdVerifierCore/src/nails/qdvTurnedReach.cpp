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
    if (!m_radii.empty() && m_axisPlace == axisPlace && m_growthCount == growthCount)
        return;
    m_axisPlace = axisPlace;
    m_growthCount = growthCount;
    const qdvListSurface::Scaling& columns = board.GetFirstAxis();
    const qdvListSurface::Scaling& rows = board.GetSecondAxis();
    m_radii.assign(axisPlace == 0 ? columns.count : axisPlace == 1 ? rows.count : 1, 0);
    const auto getHeight = [&](const qdvSurfaceElement& point)
    { return std::abs(static_cast<double>(point.height) + board.GetBase()); };
    ForRowsOfSlice(rows, slice, {0, rows.count - 1},
        [&](std::int32_t j, float y)
        {
            for (std::int32_t i = 0; i < columns.count; ++i)
            {
                const qdvNail& nail = board.GetNail(i, j);
                if (nail.empty())
                    continue;
                const double x = columns.GetCoordinate(i);
                const double height = std::max(getHeight(nail.front()), getHeight(nail.back()));
                double& radius = m_radii[axisPlace == 0 ? i : axisPlace == 1 ? j : 0];
                radius = std::max(radius, axisPlace == 0   ? std::hypot(height, y)
                                          : axisPlace == 1 ? std::hypot(height, x)
                                                           : std::hypot(x, y));
            }
        });
}
} // namespace Verifier::SI
