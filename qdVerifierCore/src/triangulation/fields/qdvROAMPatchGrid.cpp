#include "qdVerifierCore/src/triangulation/fields/qdvROAMPatchGrid.h"

#include <algorithm>
#include <functional>

namespace Verifier::Roam
{
namespace
{
std::int32_t CountPatches(std::int32_t cells)
{
    return std::max(1, (cells + qdvROAMPatchGrid::kPatchSize - 1) / qdvROAMPatchGrid::kPatchSize);
}

std::int32_t GetPatchBefore(std::int32_t place)
{
    return std::max(place, 0) / qdvROAMPatchGrid::kPatchSize * qdvROAMPatchGrid::kPatchSize;
}
} // namespace

qdvROAMPatchGrid::qdvROAMPatchGrid(GridPoint last, GridPoint low, GridPoint high)
    : m_patchesX(CountPatches(last.x)),
      m_patchesY(CountPatches(last.y)),
      m_first{GetPatchBefore(low.x - 1), GetPatchBefore(low.y - 1)},
      m_last{std::min(GetPatchBefore(high.x) + kPatchSize, m_patchesX * kPatchSize),
          std::min(GetPatchBefore(high.y) + kPatchSize, m_patchesY * kPatchSize)},
      m_marks(m_first - GridPoint{kMargin, kMargin}, m_last + GridPoint{kMargin, kMargin})
{
}

void qdvROAMPatchGrid::Add(const Marks& marks)
{
    const auto [first, last] = marks.GetBounds();
    for (GridPoint point = first; point.y <= last.y; ++point.y)
        std::transform(
            &marks[point], &marks[point] + marks.GetRowLength(), &m_marks[point], &m_marks[point], std::bit_or());
}

/// Triangles of one size have the middles of their long sides at one distance from their apexes: first straight beside
/// them, then, for the next larger size, diagonally. Where such a middle is a corner, the apex must be one too.
void qdvROAMPatchGrid::Close(std::uint8_t corner)
{
    const auto addWhere = [&](GridPoint point, std::ptrdiff_t offset, std::ptrdiff_t otherOffset)
    {
        std::uint8_t* const mark = &m_marks[point];
        *mark |= (mark[offset] | mark[-offset] | mark[otherOffset] | mark[-otherOffset]) & corner;
    };
    for (std::int32_t step = 1; step < kPatchSize; step *= 2)
    {
        const std::ptrdiff_t up = step * m_marks.GetRowLength();
        const std::int32_t size = 2 * step;
        for (std::int32_t y = m_first.y + step; y <= m_last.y; y += size)
            for (std::int32_t x = m_first.x + step; x <= m_last.x; x += size)
                addWhere({x, y}, step, up);
        if (size == kPatchSize)
            break;
        for (std::int32_t y = m_first.y; y <= m_last.y; y += size)
            for (std::int32_t x = m_first.x + (y / size % 2 ? 0 : size); x <= m_last.x; x += 2 * size)
                addWhere({x, y}, up + step, up - step);
    }
}
} // namespace Verifier::Roam
