#include "qdVerifierCore/src/triangulation/qdvROAMPatchGrid.h"

#include <algorithm>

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
      m_rowLength(m_patchesX * kPatchSize + 1 + 2 * kMargin),
      m_isCorner(static_cast<std::size_t>(m_rowLength) * (m_patchesY * kPatchSize + 1 + 2 * kMargin))
{
}

/// Triangles of one size have the middles of their long sides at one distance from their apexes: first straight beside
/// them, then, for the next larger size, diagonally. Where such a middle is a corner, the apex must be one too.
void qdvROAMPatchGrid::Close(GridPoint low, GridPoint high)
{
    const auto getPatchBefore = [](std::int32_t place) { return std::max(place, 0) / kPatchSize * kPatchSize; };
    const std::int32_t firstX = getPatchBefore(low.x);
    const std::int32_t firstY = getPatchBefore(low.y);
    const std::int32_t lastX = std::min(getPatchBefore(high.x) + kPatchSize, m_patchesX * kPatchSize);
    const std::int32_t lastY = std::min(getPatchBefore(high.y) + kPatchSize, m_patchesY * kPatchSize);
    const auto addWhere = [this](GridPoint point, std::ptrdiff_t offset, std::ptrdiff_t otherOffset)
    {
        std::uint8_t* const isCorner = &m_isCorner[GetIndex(point)];
        *isCorner |= isCorner[offset] | isCorner[-offset] | isCorner[otherOffset] | isCorner[-otherOffset];
    };
    for (std::int32_t step = 1; step < kPatchSize; step *= 2)
    {
        const std::ptrdiff_t up = static_cast<std::ptrdiff_t>(step) * m_rowLength;
        const std::int32_t size = 2 * step;
        for (std::int32_t y = firstY + step; y <= lastY; y += size)
            for (std::int32_t x = firstX + step; x <= lastX; x += size)
                addWhere({x, y}, step, up);
        if (size == kPatchSize)
            break;
        for (std::int32_t y = firstY; y <= lastY; y += size)
            for (std::int32_t x = firstX + (y / size % 2 ? 0 : size); x <= lastX; x += 2 * size)
                addWhere({x, y}, up + step, up - step);
    }
}
} // namespace Verifier::Roam
