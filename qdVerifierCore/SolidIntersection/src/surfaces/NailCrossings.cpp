#include "qdVerifierCore/SolidIntersection/src/surfaces/NailCrossings.h"

#include "qdVerifierCore/SolidIntersection/src/GridRows.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Verifier::SI
{
namespace
{
/// How far within the stock its outermost nails count as standing, as a share of the distance between nails.
constexpr double kInset = 1e-3;
} // namespace

NailCrossings::Axis::Axis(const Scaling& scaling)
    : start(scaling.start), inverseSpacing(1 / static_cast<double>(scaling.spacing)), last(scaling.count - 1)
{
}

std::int32_t NailCrossings::Axis::FindLine(double place) const
{
    if (!(place > kInset))
        return 0;
    return static_cast<std::int32_t>(place > last - kInset ? last + 1 : std::ceil(place));
}

double NailCrossings::Axis::GetLine(std::int32_t line) const
{
    return std::clamp<double>(line, kInset, last - kInset);
}

NailCrossings::Slope::Slope(const Vector& low, const Vector& high) : low(low), way((high - low) / (high.y - low.y)) {}

NailCrossings::NailCrossings(const Scaling& columns, const Scaling& rows, const qdvFieldInterleaving& slice,
    const geom::TAlignedBox3<float>& box)
    : m_columns(columns), m_rows(rows), m_rowStep(slice.GetDivisionCount())
{
    const auto find = [](const Scaling& axis, float from, float to) {
        return FindLines(axis, 1 / axis.spacing, {from - axis.spacing / 2, to + axis.spacing / 2});
    };
    const auto [firstColumn, lastColumn] = find(columns, box.min.x, box.max.x);
    const auto [firstRow, lastRow] = find(rows, box.min.y, box.max.y);
    m_firstColumn = firstColumn;
    m_endColumn = std::max(lastColumn + 1, firstColumn);
    m_firstRow = firstRow + (slice.GetDivisionNumber() - firstRow % m_rowStep + m_rowStep) % m_rowStep;
    m_endRow = std::max(lastRow + 1, m_firstRow);
    m_width = std::max(m_endColumn - m_firstColumn, 1);
    const std::size_t rowCount = (m_endRow - m_firstRow + m_rowStep - 1) / m_rowStep;
    m_firstCrossings.assign(m_width * rowCount, kNone);
}

void NailCrossings::AddTriangle(const Vector& a, const Vector& b, const Vector& c, std::uint32_t name)
{
    const auto toGrid = [this](const Vector& p) { return Vector{m_columns.GetPlace(p.x), m_rows.GetPlace(p.y), p.z}; };
    Vector low = toGrid(a);
    Vector middle = toGrid(b);
    Vector high = toGrid(c);
    bool isClockwise = false; // as far as the sorted corners go
    const auto sort = [&isClockwise](Vector& first, Vector& second)
    {
        if (first.y <= second.y)
            return;
        std::swap(first, second);
        isClockwise = !isClockwise;
    };
    sort(low, middle);
    sort(middle, high);
    sort(low, middle);

    const std::int32_t first = m_rows.FindLine(low.y);
    const std::int32_t turn = m_rows.FindLine(middle.y);
    const std::int32_t end = m_rows.FindLine(high.y);
    if (first == end || first >= m_endRow || end <= m_firstRow)
        return;
    const Slope longEdge(low, high);
    if (first < turn)
        AddRows(longEdge, {low, middle}, first, turn, isClockwise, name);
    if (turn < end)
        AddRows(longEdge, {middle, high}, turn, end, isClockwise, name);
}

/// Which edge comes first in the row tells whether the triangle looks up or down there. Unlike the triangle's normal,
/// that fits together with the neighbours even after rounding.
void NailCrossings::AddRows(const Slope& longEdge, const Slope& shortEdge, std::int32_t first, std::int32_t end,
    bool isClockwise, std::uint32_t name)
{
    const std::int32_t toSlice = std::max(first - m_firstRow, 0) + m_rowStep - 1;
    std::int32_t row = m_firstRow + toSlice / m_rowStep * m_rowStep;
    for (end = std::min(end, m_endRow); row < end; row += m_rowStep)
    {
        const double place = m_rows.GetLine(row);
        const Vector from = longEdge.GetPoint(place);
        const Vector to = shortEdge.GetPoint(place);
        std::int32_t column = m_columns.FindLine(from.x);
        std::int32_t endColumn = m_columns.FindLine(to.x);
        if (column == endColumn)
            continue;
        bool looksUp = !isClockwise;
        if (column > endColumn)
        {
            std::swap(column, endColumn);
            looksUp = !looksUp;
        }
        const double inverseWidth = 1 / (to.x - from.x);
        const std::uint32_t firstNail = static_cast<std::uint32_t>((row - m_firstRow) / m_rowStep) * m_width;
        column = std::max(column, m_firstColumn);
        endColumn = std::min(endColumn, m_endColumn);
        for (; column < endColumn; ++column)
        {
            const double share = std::clamp((column - from.x) * inverseWidth, 0.0, 1.0);
            const auto height = static_cast<float>(from.z + (to.z - from.z) * share);
            AddCrossing(firstNail + (column - m_firstColumn), {height, name}, looksUp ? -1 : 1);
        }
    }
}

/// At the same height entries come before exits, so that what touches hangs together.
void NailCrossings::AddCrossing(std::uint32_t nail, const End& end, std::int32_t change)
{
    std::int32_t* place = &m_firstCrossings[nail];
    if (*place == kNone)
        m_crossedNails.push_back(nail);
    const auto isBefore = [&](const Crossing& other)
    { return other.end.height < end.height || (other.end.height == end.height && other.change > change); };
    while (*place != kNone && isBefore(m_crossings[*place]))
        place = &m_crossings[*place].next;
    const std::int32_t next = *place;
    *place = static_cast<std::int32_t>(m_crossings.size());
    m_crossings.push_back({end, change, next});
}

void NailCrossings::FindIntervals(std::uint32_t nail)
{
    m_intervals.clear();
    std::int32_t depth = 0;
    End low{};
    for (std::int32_t i = std::exchange(m_firstCrossings[nail], kNone); i != kNone; i = m_crossings[i].next)
    {
        const Crossing& crossing = m_crossings[i];
        const std::int32_t before = std::exchange(depth, depth + crossing.change);
        if (before == 0 && depth == 1)
            low = crossing.end;
        else if (before == 1 && depth == 0 && crossing.end.height > low.height)
            m_intervals.push_back({low, crossing.end});
    }
}
} // namespace Verifier::SI
