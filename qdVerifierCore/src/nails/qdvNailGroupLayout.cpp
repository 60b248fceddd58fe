#include "qdVerifierCore/src/nails/qdvNailGroupLayout.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
namespace
{
struct Range
{
    std::int32_t first;
    std::int32_t end;
};

/// The grid lines whose cells a stretch touches. The first guess may miss by one line where the stretch
/// ends on a line: what counts is the coordinate that the line has for everybody.
template <class GetCoordinate>
Range FindCells(const Interval& stretch, const qdvNailGroupLayout::Scaling& axis, const GetCoordinate& getCoordinate)
{
    const std::int32_t count = axis.count;
    const auto guess = [&axis](float x)
    {
        const double line = std::floor((x - axis.start) / static_cast<double>(axis.spacing));
        return static_cast<std::int32_t>(std::clamp(line, -1.0, static_cast<double>(axis.count)));
    };
    std::int32_t first = std::max(guess(stretch.start), 0);
    while (first > 0 && getCoordinate(first) > stretch.start)
        --first;
    std::int32_t end = std::min(guess(stretch.end) + 1, count);
    while (end < count && getCoordinate(end) <= stretch.end)
        ++end;
    return {first, end};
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

void qdvNailRect::Extend(const qdvNailRect& other)
{
    if (IsEmpty())
        *this = other;
    else if (!other.IsEmpty())
        *this = {std::min(x0, other.x0), std::max(x1, other.x1), std::min(y0, other.y0), std::max(y1, other.y1)};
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
    const auto getStart = [](const Scaling& axis, std::int32_t line) // the last nail stands before its line
    { return std::min(axis.GetLine(line), axis.GetCoordinate(line)); };
    const Range columns =
        FindCells({box.min.x, box.max.x}, m_x, [&](std::int32_t column) { return getStart(m_x, column); });
    const Range rows = FindCells({box.min.y, box.max.y}, m_slice.GetView(m_y),
        [&](std::int32_t row) { return getStart(m_y, m_slice.GetGridRow(row)); });
    return {columns.first, columns.end, rows.first, rows.end};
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
