/*
 * Converts boxes to rectangles of nails, and these to rectangles of groups and back. The way
 * through groups can only widen a rectangle within the grid, since groups are taken whole. Ends
 * are exclusive throughout.
 */
#include "qdVerifierCore/src/nails/qdvNailGroupLayout.h"

#include "qdVerifierCore/src/nails/GridRows.h"

#include <algorithm>

namespace Verifier
{
namespace
{
/// The grid lines whose cells touch a range of coordinates: from `first` to `last - 1`.
Range<std::int32_t> FindCells(const Range<float>& stretch, const qdvNailGroupLayout::Scaling& axis)
{
    // The last nail stands before its grid line, all others behind it.
    const auto getStart = [&axis](std::int32_t line) { return std::min(axis.GetLine(line), axis.GetCoordinate(line)); };
    const auto [first, last] = SI::FindLines(axis.count, axis.start, 1 / axis.spacing, stretch, getStart);
    return {first > 0 && getStart(first) > stretch.first ? first - 1 : first, last + 1};
}

std::int32_t DivideUp(std::int32_t a, std::int32_t b)
{
    // Rounds up if `a` isn't negative: 10 nails in groups of 4 make 2 + 1 = 3 groups.
    return a / b + (a % b != 0);
}
} // namespace

void qdvNailRect::Intersect(const qdvNailRect& other)
{
    *this = {std::max(x0, other.x0), std::min(x1, other.x1), std::max(y0, other.y0), std::min(y1, other.y1)};
}

qdvNailGroupLayout::qdvNailGroupLayout(const Scaling& x, const Scaling& y, std::int32_t groupSize)
    : m_x(x),
      m_y(y),
      m_groupSize(std::max(groupSize, 1)),
      m_groupCountX(DivideUp(x.count, m_groupSize)),
      m_groupCountY(DivideUp(y.count, m_groupSize))
{
}

qdvNailRect qdvNailGroupLayout::FindNails(const AlignedBox& box) const
{
    // Negated so that NaN coordinates give an empty rectangle, too.
    if (!(box.min.x <= box.max.x && box.min.y <= box.max.y))
        return {};
    const auto [firstColumn, endColumn] = FindCells({box.min.x, box.max.x}, m_x);
    const auto [firstRow, endRow] = FindCells({box.min.y, box.max.y}, m_y);
    return {firstColumn, endColumn, firstRow, endRow};
}

qdvNailRect qdvNailGroupLayout::FindGroups(const qdvNailRect& nails) const
{
    if (nails.IsEmpty())
        return {};
    // With groups of 4, nails 3 to 8 have `x1` = 9 and lie in groups 0 to 2: the end is 9 / 4,
    // rounded up to 3.
    qdvNailRect groups{nails.x0 / m_groupSize, DivideUp(nails.x1, m_groupSize), nails.y0 / m_groupSize,
        DivideUp(nails.y1, m_groupSize)};
    groups.Intersect({0, m_groupCountX, 0, m_groupCountY});
    return groups;
}

qdvNailRect qdvNailGroupLayout::GetNails(const qdvNailRect& groups) const
{
    // The last group may be smaller: with 10 nails in groups of 4, group 2 ends at 10, not 12.
    return {groups.x0 * m_groupSize, std::min(groups.x1 * m_groupSize, m_x.count), groups.y0 * m_groupSize,
        std::min(groups.y1 * m_groupSize, m_y.count)};
}
} // namespace Verifier
