#include "qdVerifierCore/SolidIntersection/src/surfaces/NailCrossings.h"

#include "qdVerifierCore/src/nails/GridRows.h"

#include <array>
#include <cmath>
#include <utility>

namespace Verifier::SI
{
NailCrossings::Lines::Lines(const Scaling& axis, const qdvFieldInterleaving& slice, float from, float to)
    : start(axis.start),
      inverseSpacing(1 / static_cast<double>(axis.spacing)),
      last(axis.count - 1),
      aside(axis.aside),
      step(slice.GetRowStep())
{
    const auto [lowest, highest] = FindLines(axis, {from - axis.spacing / 2, to + axis.spacing / 2});
    first = slice.FindRow(lowest);
    count = std::max((std::min(highest, slice.GetEndRow() - 1) - first + step) / step, 0);
}

/// Rounds up without `std::ceil`, which is several times slower here.
inline std::int32_t NailCrossings::Lines::Find(double place) const
{
    std::int32_t line = 0;
    if (place > last - aside)
        line = static_cast<std::int32_t>(last) + 1;
    else if (place > aside)
    {
        line = static_cast<std::int32_t>(place - aside);
        line += line < place - aside;
    }
    const std::int32_t behind = line - first;
    return std::clamp(step == 1 ? behind : (behind + step - 1) / step, 0, count);
}

double NailCrossings::Lines::GetPlace(std::int32_t line) const
{
    return std::min(first + line * step + aside, last - aside);
}

NailCrossings::Slope::Slope(const Vector& low, const Vector& high)
    : low(low),
      way((high - low) * (1 / (high.y - low.y))),
      firstColumn(std::min(low.x, high.x)),
      lastColumn(std::max(low.x, high.x))
{
}

inline NailCrossings::Vector NailCrossings::Slope::GetPoint(double row) const
{
    const double rows = row - low.y;
    return {std::clamp(low.x + way.x * rows, firstColumn, lastColumn), row, low.z + way.z * rows};
}

NailCrossings::NailCrossings(const Scaling& columns, const Scaling& rows, const qdvFieldInterleaving& slice,
    const geom::TAlignedBox3<float>& box, double error, const float* tops, const NailDirection& direction)
    : m_direction(direction),
      m_columns(columns, {}, box.min.x, box.max.x),
      m_rows(rows, slice, box.min.y, box.max.y),
      m_top(box.max.z + columns.spacing), // the box has rounded coordinates
      m_error(error),
      m_tops(tops ? tops + static_cast<std::ptrdiff_t>(columns.count) * m_rows.first + m_columns.first : nullptr),
      m_topsOfRow(static_cast<std::ptrdiff_t>(columns.count) * m_rows.step)
{
    m_firstCrossings.assign(static_cast<std::size_t>(m_columns.count) * m_rows.count, kNone);
    // Most nails cross two triangles. Memory that is never touched costs nothing, and a growing vector would copy all
    // crossings.
    m_crossings.reserve(2 * m_firstCrossings.size());
}

std::vector<NailCrossings::GridPoint> NailCrossings::Place(const std::vector<Vector>& points, const Vector& way) const
{
    constexpr std::array kAxes{&Vector::x, &Vector::y, &Vector::z};
    const auto [first, second, third] = m_direction.GetAxisOrder();
    const auto x = kAxes[first];
    const auto y = kAxes[second];
    const auto z = kAxes[third];
    const Vector moved{way.*x, way.*y, way.*z - m_direction.GetHeightOffset()};
    std::vector<GridPoint> result(points.size());
    auto point = result.begin(); // assigning whole points would copy them over the stack
    for (const Vector& start : points)
    {
        point->place.x = m_columns.GetPlace(start.*x + moved.x);
        point->place.y = m_rows.GetPlace(start.*y + moved.y);
        point->place.z = start.*z + moved.z;
        point->column = m_columns.Find(point->place.x);
        point->row = m_rows.Find(point->place.y);
        ++point;
    }
    return result;
}

/// Whether a triangle may cross a nail below the top of its material.
bool NailCrossings::IsBelowTops(const GridPoint& a, const GridPoint& b, const GridPoint& c, double lowest) const
{
    const auto [firstColumn, endColumn] = std::minmax({a.column, b.column, c.column});
    const auto [firstRow, endRow] = std::minmax({a.row, b.row, c.row});
    const auto height = static_cast<float>(lowest);
    for (std::int32_t row = firstRow; row < endRow; ++row)
        for (std::int32_t column = firstColumn; column < endColumn; ++column)
            if (m_tops[row * m_topsOfRow + column] > height)
                return true;
    return false;
}

void NailCrossings::AddRows(const GridPoint& a, const GridPoint& b, const GridPoint& c, std::uint32_t name)
{
    const GridPoint* low = &a;
    const GridPoint* middle = &b;
    const GridPoint* high = &c;
    const auto [lowest, highest] = std::minmax({a.place.z, b.place.z, c.place.z});
    Face face{name, m_error > 0 ? GetPlay(a.place, b.place, c.place) : 0, lowest, highest, false};
    const auto sort = [&face](const GridPoint*& first, const GridPoint*& second)
    {
        if (first->place.y <= second->place.y)
            return;
        std::swap(first, second);
        face.isClockwise = !face.isClockwise;
    };
    sort(low, middle);
    sort(middle, high);
    sort(low, middle);

    const Slope longEdge(low->place, high->place);
    if (low->row < middle->row)
        AddRows(longEdge, {low->place, middle->place}, low->row, middle->row, face);
    if (middle->row < high->row)
        AddRows(longEdge, {middle->place, high->place}, middle->row, high->row, face);
}

/// How far the surface's error may shift its crossing with a nail: the steeper the triangle, the farther.
double NailCrossings::GetPlay(const Vector& a, const Vector& b, const Vector& c) const
{
    const Vector normal = Cross(b - a, c - a);
    const double steepness =
        std::hypot(normal.x * m_columns.inverseSpacing, normal.y * m_rows.inverseSpacing, normal.z);
    return m_error * steepness / std::abs(normal.z);
}

/// Adds the crossings of those rows that run between two edges of a triangle.
///
/// The order of the two edges in a row tells whether the triangle looks up or down there. Unlike the sign of the
/// normal, this always agrees with the neighbouring triangles, also after rounding.
///
/// The play of a crossing ends about where the triangle does, since a round surface turns away behind that. Triangles
/// at a rim that runs along the nail are short.
void NailCrossings::AddRows(
    const Slope& longEdge, const Slope& shortEdge, std::int32_t first, std::int32_t end, const Face& face)
{
    const double spacing = 1 / m_columns.inverseSpacing;
    for (std::int32_t row = first; row < end; ++row)
    {
        const double place = m_rows.GetPlace(row);
        const Vector from = longEdge.GetPoint(place);
        const Vector to = shortEdge.GetPoint(place);
        const std::int32_t fromColumn = m_columns.Find(from.x);
        const std::int32_t toColumn = m_columns.Find(to.x);
        const bool looksUp = (fromColumn < toColumn) != face.isClockwise;
        if (fromColumn == toColumn)
            continue;

        const double inverseWidth = 1 / (to.x - from.x);
        const std::int32_t endColumn = std::max(fromColumn, toColumn);
        for (std::int32_t column = std::min(fromColumn, toColumn); column < endColumn; ++column)
        {
            const double share = std::clamp((m_columns.GetPlace(column) - from.x) * inverseWidth, 0.0, 1.0);
            const auto height = static_cast<float>(from.z + (to.z - from.z) * share);
            const double most = (looksUp ? face.highest - height : height - face.lowest) + spacing;
            AddCrossing(row * m_columns.count + column, {height, face.name}, looksUp ? -1 : 1,
                static_cast<float>(std::min(most, face.play)));
        }
    }
}

/// Inserts a crossing into the nail's list, sorted by height. At the same height entries come before exits, so that
/// intervals that touch become one.
void NailCrossings::AddCrossing(std::uint32_t nail, const End& end, std::int32_t change, float play)
{
    std::int32_t* place = &m_firstCrossings[nail];
    const auto isBefore = [&](const Crossing& other)
    { return other.end.height < end.height || (other.end.height == end.height && other.change > change); };
    while (*place != kNone && isBefore(m_crossings[*place]))
        place = &m_crossings[*place].next;
    const std::int32_t next = *place;
    *place = static_cast<std::int32_t>(m_crossings.size());
    m_crossings.push_back({end, change, next, play});
}

bool NailCrossings::FindIntervals(std::uint32_t nail)
{
    m_intervals.clear();
    std::int32_t depth = 0;
    bool isClosed = true;
    End low{};
    float lowPlay = 0;
    float lastPlay = 0;
    const auto add = [&](const End& high, float highPlay)
    {
        // Where a nail only grazes a surface, its interval is short, and limits the play.
        const float play = lastPlay + std::min(lowPlay, high.height - low.height);
        if (m_intervals.empty() || low.height - m_intervals.back().high.height > play)
            m_intervals.push_back({low, high});
        else
            m_intervals.back().high = high;
        lastPlay = std::min(highPlay, high.height - m_intervals.back().low.height);
    };
    for (std::int32_t i = std::exchange(m_firstCrossings[nail], kNone); i != kNone; i = m_crossings[i].next)
    {
        const Crossing& crossing = m_crossings[i];
        const bool wasInside = std::exchange(depth, depth + crossing.change) > 0;
        isClosed &= depth >= 0;
        if (!wasInside && depth > 0)
        {
            low = crossing.end;
            lowPlay = crossing.play;
        }
        else if (wasInside && depth <= 0 && crossing.end.height > low.height)
            add(crossing.end, crossing.play);
    }
    if (depth > 0 && low.height < m_top)
        add({m_top, low.triangle}, 0);
    std::erase_if(m_intervals, [this](const Interval& each)
        { return each.high.height - each.low.height < m_error && (each.low.triangle ^ each.high.triangle) < kWall; });
    return isClosed && depth == 0;
}

std::vector<NailCrossings::Crossing> NailCrossings::ListCrossings(std::int32_t lowest) const
{
    std::vector<Crossing> crossings;
    for (std::int32_t i = lowest; i != kNone; i = m_crossings[i].next)
        crossings.push_back(m_crossings[i]);
    return crossings;
}
} // namespace Verifier::SI
