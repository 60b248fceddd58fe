#include "qdVerifierCore/src/triangulation/qdvROAMPatchGrid.h"

#include "foundation/ParallelFor.h"

#include <algorithm>
#include <initializer_list>

namespace Verifier::Roam
{
namespace
{
std::int32_t CountPatches(std::int32_t cells)
{
    return std::max(1, (cells + qdvROAMPatchGrid::kPatchSize - 1) / qdvROAMPatchGrid::kPatchSize);
}
} // namespace

qdvROAMPatchGrid::qdvROAMPatchGrid(std::int32_t cellsX, std::int32_t cellsY)
    : m_patchesX(CountPatches(cellsX)),
      m_patchesY(CountPatches(cellsY)),
      m_pointsX(m_patchesX * kPatchSize + 1),
      m_pointsY(m_patchesY * kPatchSize + 1),
      m_isCorner(static_cast<std::size_t>(m_pointsX) * m_pointsY)
{
}

/// Triangles of one size have the middles of their long sides at one distance from their apexes: first straight beside
/// them, then, for the next larger size, diagonally. Where such a middle is a corner, the apex must be one too.
void qdvROAMPatchGrid::Close(std::int32_t threadCount)
{
    for (std::int32_t step = 1; step < kPatchSize; step *= 2)
    {
        const std::int32_t size = 2 * step;
        misc::ParallelFor(threadCount, m_pointsY / size,
            [&](std::int32_t row)
            {
                for (GridPoint point{step, row * size + step}; point.x < m_pointsX; point.x += size)
                    if (HasCornerAround(point, {step, 0}) || HasCornerAround(point, {0, step}))
                        m_isCorner[GetIndex(point)] = 1;
            });
        if (size == kPatchSize)
            break;
        misc::ParallelFor(threadCount, m_pointsY / size + 1,
            [&](std::int32_t row)
            {
                for (GridPoint point{row % 2 ? 0 : size, row * size}; point.x < m_pointsX; point.x += 2 * size)
                    if (HasCornerAround(point, {step, step}) || HasCornerAround(point, {step, -step}))
                        m_isCorner[GetIndex(point)] = 1;
            });
    }
}

/// Whether there is one at the offset or opposite to it.
bool qdvROAMPatchGrid::HasCornerAround(GridPoint point, GridPoint offset) const
{
    const auto isCorner = [this](GridPoint p)
    { return p.x >= 0 && p.x < m_pointsX && p.y >= 0 && p.y < m_pointsY && IsCorner(p); };
    return isCorner(point + offset) || isCorner(point - offset);
}
} // namespace Verifier::Roam
