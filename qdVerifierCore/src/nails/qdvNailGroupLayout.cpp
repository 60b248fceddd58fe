#include "qdVerifierCore/src/nails/qdvNailGroupLayout.h"

#include "qdVerifierCore/src/nails/GridRows.h"

#include <algorithm>

namespace Verifier
{
namespace
{
/// The grid lines whose cells touch a range of coordinates: from `first` to `last - 1`.
template <class GetStart>
Range<std::int32_t> FindCells(
    const Range<float>& stretch, const qdvNailGroupLayout::Scaling& axis, const GetStart& getStart)
{
    const auto [first, last] = SI::FindLines(axis.count, axis.start, 1 / axis.spacing, stretch, getStart);
    return {first > 0 && getStart(first) > stretch.first ? first - 1 : first, last + 1};
}

std::int32_t DivideUp(std::int32_t a, std::int32_t b)
{
    return a / b + (a % b != 0);
}
} // namespace

void qdvNailRect::Intersect(const qdvNailRect& other)
{
    *this = {std::max(x0, other.x0), std::min(x1, other.x1), std::max(y0, other.y0), std::min(y1, other.y1)};
}

qdvNailGroupLayout::qdvNailGroupLayout(
    const Scaling& x, const Scaling& y, const qdvFieldInterleaving& slice, std::int32_t groupSize)
    : m_x(x),
      m_y(y),
      m_slice(slice),
      m_rowCount(slice.GetRowCount(y.count)),
      m_groupWidth(std::max(groupSize, 1)),
      m_groupDepth(std::max(groupSize / slice.GetDivisionCount(), 1)),
      m_groupCountX(DivideUp(x.count, m_groupWidth)),
      m_groupCountY(DivideUp(m_rowCount, m_groupDepth))
{
}

qdvNailRect qdvNailGroupLayout::FindNails(const AlignedBox& box) const
{
    if (!(box.min.x <= box.max.x && box.min.y <= box.max.y))
        return {};
    // The last nail stands before its grid line, all others behind it.
    const auto getStart = [](const Scaling& axis, std::int32_t line)
    { return std::min(axis.GetLine(line), axis.GetCoordinate(line)); };
    const auto [firstColumn, endColumn] =
        FindCells({box.min.x, box.max.x}, m_x, [&](std::int32_t column) { return getStart(m_x, column); });
    const auto [firstRow, endRow] = FindCells({box.min.y, box.max.y}, m_slice.GetView(m_y),
        [&](std::int32_t row) { return getStart(m_y, m_slice.GetGridRow(row)); });
    return {firstColumn, endColumn, firstRow, endRow};
}

qdvNailRect qdvNailGroupLayout::FindGroups(const qdvNailRect& nails) const
{
    if (nails.IsEmpty())
        return {};
    qdvNailRect groups{nails.x0 / m_groupWidth, DivideUp(nails.x1, m_groupWidth), nails.y0 / m_groupDepth,
        DivideUp(nails.y1, m_groupDepth)};
    groups.Intersect({0, m_groupCountX, 0, m_groupCountY});
    return groups;
}

qdvNailRect qdvNailGroupLayout::GetNails(const qdvNailRect& groups) const
{
    return {groups.x0 * m_groupWidth, std::min(groups.x1 * m_groupWidth, m_x.count), groups.y0 * m_groupDepth,
        std::min(groups.y1 * m_groupDepth, m_rowCount)};
}
} // namespace Verifier
