#include "qdVerifierCore/src/turning/TraceProfile.h"

#include "qdVerifierCore/src/turning/qdvRotationalField.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <iterator>
#include <optional>
#include <ranges>
#include <utility>

namespace Verifier
{
namespace
{
using End = qdvRotationalField::End;
using Interval = qdvRotationalField::Interval;
using Intervals = qdvRotationalField::Intervals;
using Point = cadcam::qdTPoint2d<double>;
using PolyLine = cadcam::qd2dPolyLine<double>;

/// Less than 0 if two points lie on different sides of a line, and 0 if one of them lies on it.
double CompareSides(const Point& first, const Point& second, const Point& from, const Point& to)
{
    return Cross(to - from, first - from) * Cross(to - from, second - from);
}

/// Follows the outline of the material from cell to cell, as marching squares do.
///
/// The radial nails (across the axis) and the axial ones (along it) divide the half-plane into cells. Where the outline
/// crosses the side of a cell, it has a point with a normal. Within each cell these points are connected. Where two
/// normals differ much, the tangents' intersection becomes a corner between them, as in extended marching cubes.
///
///     ----+-------+----     + where nails cross
///         |   ____x__       x the outline crosses a nail
///         |  /    |
///     ----+-x-----+----
///
/// Radial nails decide whether there is material where two nails cross, so that both kinds always agree.
class Tracer
{
public:
    Tracer(const qdvRotationalField& field, const ProfileCorners& corners)
        : m_field(field),
          m_corners(corners),
          m_rowCount(static_cast<std::int32_t>(field.radii.size())),
          m_columnCount(static_cast<std::int32_t>(field.places.size()))
    {
    }

    std::vector<PolyLine> Trace()
    {
        FindPassages();
        for (std::int32_t column = -1; column < m_columnCount; ++column)
            LinkColumn(column);
        return CollectLoops();
    }

private:
    using Index = std::int32_t;
    static constexpr Index kNone = -1;

    /// A point where the outline crosses a nail.
    struct Passage
    {
        Point place;
        Point normal;
        Index next = kNone;
        std::optional<Point> corner; ///< a corner between this point and the next
    };

    /// A crossing of a radial nail. Those of each nail are sorted by radius.
    struct RadialPassage
    {
        Index row; ///< number of the next axial nail towards the spindle's axis; -1 if there is none
        Index passage;
    };

    bool IsMaterial(Index column, Index row) const
    {
        if (column < 0 || column >= m_columnCount || row < 0)
            return false;
        const double radius = m_field.radii[row];
        return std::ranges::any_of(m_field.radialNails[column],
            [radius](const Interval& i) { return i.low.place <= radius && radius < i.high.place; });
    }

    Index AddPassage(const Point& place, const Point& normal)
    {
        m_passages.push_back({place, normal, kNone, {}});
        return static_cast<Index>(m_passages.size() - 1);
    }

    void FindPassages()
    {
        m_radialPassages.resize(m_columnCount);
        for (Index column = 0; column < m_columnCount; ++column)
            for (const auto& [low, high] : m_field.radialNails[column])
                for (const End& end : {low, high})
                {
                    const auto above = std::ranges::lower_bound(m_field.radii, end.place) - m_field.radii.begin();
                    m_radialPassages[column].push_back(
                        {static_cast<Index>(above) - 1, AddPassage({m_field.places[column], end.place}, end.normal)});
                }

        for (Index column = -1; column < m_columnCount; ++column)
            for (Index row = 0; row < m_rowCount; ++row)
            {
                m_firstAxialPassages.push_back(static_cast<Index>(m_passages.size()));
                const bool isExit = IsMaterial(column, row);
                if (isExit == IsMaterial(column + 1, row))
                    AddThinPassages(column, row, isExit);
                else
                    AddAxialPassage(FindAxialEnd(column, row, isExit), row);
            }
        m_firstAxialPassages.push_back(static_cast<Index>(m_passages.size()));
    }

    void AddAxialPassage(const End& end, Index row) { AddPassage({end.place, m_field.radii[row]}, end.normal); }

    /// Adds discs and grooves so thin that they fit between two radial nails: only the axial nails show them.
    void AddThinPassages(Index column, Index row, bool isInMaterial)
    {
        if (column < 0 || column + 1 == m_columnCount)
            return;
        const double first = m_field.places[column];
        const double last = m_field.places[column + 1];
        const Intervals& nail = m_field.axialNails[row];
        for (std::size_t i = 0; i + (isInMaterial ? 1 : 0) < nail.size(); ++i)
        {
            const End& from = isInMaterial ? nail[i].high : nail[i].low;
            const End& to = isInMaterial ? nail[i + 1].low : nail[i].high;
            if (from.place <= first || to.place >= last)
                continue;
            AddAxialPassage(from, row);
            AddAxialPassage(to, row);
        }
    }

    /// The crossings of an axial nail between two radial ones, sorted along the axis.
    std::ranges::iota_view<Index, Index> GetAxialPassages(Index column, Index row) const
    {
        const auto line = m_firstAxialPassages.begin() + static_cast<std::ptrdiff_t>(column + 1) * m_rowCount + row;
        return std::views::iota(line[0], line[1]);
    }

    /// Where the material ends on an axial nail between two radial nails, one of which has material at this radius.
    End FindAxialEnd(Index column, Index row, bool isExit) const
    {
        if (const std::optional<End> straight = FindOnStraight(column, row))
            return *straight;
        const double first = m_field.places[std::max(column, 0)];
        const double last = m_field.places[std::min(column + 1, m_columnCount - 1)];
        const double middle = (first + last) / 2;
        const double reach = (last - first) / 2 + GetSpacing() / 4;
        std::optional<End> found = FindNearestEnd(row, isExit, middle, reach);
        if (!found && !IsOnSlope(column, row))
            found = FindEndAtOtherRadius(row, isExit, middle, reach);
        // Without a normal, no corner can be found there.
        End end = found ? *found : End{Interpolate(column, row).value_or(middle), {}};
        end.place = std::clamp(end.place, first, last);
        return end;
    }

    std::optional<End> FindNearestEnd(Index row, bool isExit, double place, double reach) const
    {
        std::optional<End> nearest;
        for (const auto& [low, high] : m_field.axialNails[row])
            if (const End& end = isExit ? high : low; std::abs(end.place - place) < reach)
            {
                nearest = end;
                reach = std::abs(end.place - place);
            }
        return nearest;
    }

    /// If no axial nail at this radius has met the body (only a few of its corners reach so far), takes the end at the
    /// nearest radius where one has.
    std::optional<End> FindEndAtOtherRadius(Index row, bool isExit, double place, double reach) const
    {
        for (Index step = 1; step < m_rowCount; ++step)
            for (const Index other : {row - step, row + step})
                if (other >= 0 && other < m_rowCount)
                    if (const auto end = FindNearestEnd(other, isExit, place, reach))
                        return end;
        return {};
    }

    /// Where the outline passes the row if it runs straight from one radial nail to the next. Radial nails know the
    /// edges of angular bars, which mostly pass between axial ones.
    std::optional<End> FindOnStraight(Index column, Index row) const
    {
        constexpr double kStray = 0.01; // in nail distances
        const End* const before = FindNearest(column, row);
        const End* const after = FindNearest(column + 1, row);
        const std::optional<double> place = before && after ? Interpolate(column, row) : std::nullopt;
        if (!place)
            return {};
        const Point way{m_field.places[column + 1] - m_field.places[column], after->place - before->place};
        const auto isAlong = [&](const End& end) { return std::abs(Dot(way, end.normal)) < kStray * GetSpacing(); };
        return isAlong(*before) && isAlong(*after) ? std::optional(End{*place, before->normal}) : std::nullopt;
    }

    /// Interpolates between the nearest ends of the two radial nails, if these lie on different sides of the row.
    std::optional<double> Interpolate(Index column, Index row) const
    {
        const double before = FindDistance(column, row);
        const double after = FindDistance(column + 1, row);
        if (!(before * after < 0))
            return {};
        return std::lerp(m_field.places[column], m_field.places[column + 1], before / (before - after));
    }

    /// Whether both radial nails show a surface nearby: a sloping edge, which mostly passes between axial nails.
    bool IsOnSlope(Index column, Index row) const
    {
        const double farthest = std::max(std::abs(FindDistance(column, row)), std::abs(FindDistance(column + 1, row)));
        return farthest < GetSpacing() && Interpolate(column, row);
    }

    /// The distance from the row to the radial nail's nearest end; 0 if it has none.
    double FindDistance(Index column, Index row) const
    {
        const End* const nearest = FindNearest(column, row);
        return nearest ? nearest->place - m_field.radii[row] : 0;
    }

    /// The radial nail's end that is nearest to the row; null if it has none.
    const End* FindNearest(Index column, Index row) const
    {
        const End* nearest = nullptr;
        if (column < 0 || column >= m_columnCount)
            return nearest;
        const auto getDistance = [&](const End& end) { return std::abs(end.place - m_field.radii[row]); };
        for (const auto& [low, high] : m_field.radialNails[column])
            for (const End* const end : {&low, &high})
                if (!nearest || getDistance(*end) < getDistance(*nearest))
                    nearest = end;
        return nearest;
    }

    double GetSpacing() const { return m_columnCount > 1 ? m_field.places[1] - m_field.places[0] : 0; }

    /// Connects the outline in all cells between two radial nails, from the axis outwards.
    void LinkColumn(Index column)
    {
        static const std::vector<RadialPassage> kNothing;
        const auto& left = column >= 0 ? m_radialPassages[column] : kNothing;
        const auto& right = column + 1 < m_columnCount ? m_radialPassages[column + 1] : kNothing;
        auto leftFirst = left.begin();
        auto rightFirst = right.begin();
        std::vector<Index> around;
        for (Index row = -1; row + 1 < m_rowCount; ++row)
        {
            const auto isInCell = [row](const RadialPassage& passage) { return passage.row == row; };
            const auto leftLast = std::find_if_not(leftFirst, left.end(), isInCell);
            const auto rightLast = std::find_if_not(rightFirst, right.end(), isInCell);

            // Collect the cell's crossings, counter-clockwise from the lower left corner.
            around.clear();
            if (row >= 0)
                std::ranges::copy(GetAxialPassages(column, row), std::back_inserter(around));
            for (; rightFirst != rightLast; ++rightFirst)
                around.push_back(rightFirst->passage);
            std::ranges::copy(GetAxialPassages(column, row + 1) | std::views::reverse, std::back_inserter(around));
            for (auto passage = leftLast; passage != leftFirst;)
                around.push_back((--passage)->passage);
            leftFirst = leftLast;
            if (!around.empty())
                LinkCell(around, IsMaterial(column, row), {column, row});
        }
    }

    struct Cell
    {
        Index column;
        Index row;
    };

    /// A connection between two crossings of a cell.
    struct Link
    {
        Index from;
        Index to;
        std::optional<Point> corner;
    };

    /// Connects the crossings of one cell. On the way around the cell, material alternately ends and begins. Each end
    /// is connected either with the beginning before it or with the one after it, for all ends alike: whichever fits
    /// the surface normals better. In cells at the axis only the first is possible.
    void LinkCell(const std::vector<Index>& around, bool startsInMaterial, const Cell& cell)
    {
        const auto findLinks = [&](std::size_t step)
        {
            std::vector<Link> links;
            for (std::size_t i = startsInMaterial ? 0 : 1; i < around.size(); i += 2)
            {
                const Index from = around[i];
                const Index to = around[(i + step) % around.size()];
                links.push_back({from, to, FindCorner(m_passages[from], m_passages[to], cell)});
            }
            for (Link& link : links) // drop corners that lie behind another connection
                if (std::ranges::any_of(links, [&](const Link& other) { return DoCross(link, other); }))
                    link.corner.reset();
            return links;
        };
        std::vector<Link> links = findLinks(around.size() - 1);
        if (around.size() > 2 && cell.row >= 0)
            if (std::vector<Link> ahead = findLinks(1); MeasureMisfit(ahead) <= MeasureMisfit(links))
                links = std::move(ahead);
        for (const Link& link : links)
        {
            m_passages[link.from].next = link.to;
            if (m_corners.areWanted)
                m_passages[link.from].corner = link.corner;
        }
    }

    bool IsSmooth(const Passage& from, const Passage& to) const
    {
        return Dot(from.normal, to.normal) > m_corners.cosine;
    }

    /// How badly these connections fit the surface normals at their ends; 0 is perfect.
    double MeasureMisfit(const std::vector<Link>& links) const
    {
        constexpr double kShareWithCorner = 0.01; // a corner lies on both tangents, so such a connection mostly fits
        double misfit = 0;
        for (const auto& [from, to, corner] : links)
        {
            const Point way = m_passages[to].place - m_passages[from].place;
            const double atStart = Dot(way, m_passages[from].normal);
            const double atEnd = Dot(way, m_passages[to].normal);
            if (IsSmooth(m_passages[from], m_passages[to]))
                misfit += std::abs(atStart + atEnd); // an arc leaves its chord as steeply as it comes back
            else
                misfit += (corner ? kShareWithCorner : 1) * (std::abs(atStart) + std::abs(atEnd));
        }
        return misfit;
    }

    std::array<Point, 3> GetPoints(const Link& link) const
    {
        const Point& from = m_passages[link.from].place;
        return {from, link.corner.value_or(from), m_passages[link.to].place};
    }

    /// Whether two connections cross, or one begins on the other.
    bool DoCross(const Link& first, const Link& second) const
    {
        const auto a = GetPoints(first);
        const auto b = GetPoints(second);
        for (int i = 0; i < 2; ++i)
            for (int j = 0; j < 2; ++j)
                if (const auto [least, most] = std::minmax(
                        {CompareSides(a[i], a[i + 1], b[j], b[j + 1]), CompareSides(b[j], b[j + 1], a[i], a[i + 1])});
                    least < 0 && most <= 0)
                    return true;
        return false;
    }

    /// The point where the tangents at two crossings meet, if it lies in the cell. Outside, it might lie behind another
    /// surface.
    std::optional<Point> FindCorner(const Passage& from, const Passage& to, const Cell& cell) const
    {
        const double turn = Cross(from.normal, to.normal);
        if (IsSmooth(from, to) || std::abs(turn) < 1e-3)
            return {};
        const double a = Dot(from.normal, from.place);
        const double b = Dot(to.normal, to.place);
        const Point corner = Point{a * to.normal.y - b * from.normal.y, b * from.normal.x - a * to.normal.x} / turn;

        // Where the material gets wider from both crossings on, the tangents meet behind them.
        const auto getDirection = [](const Passage& passage) { return Point{-passage.normal.y, passage.normal.x}; };
        if (Dot(corner - from.place, getDirection(from)) < 0 && Dot(to.place - corner, getDirection(to)) < 0)
            return {};

        const double margin = GetSpacing() / 100;
        const double left = cell.column >= 0 ? m_field.places[cell.column] : m_field.places.front();
        const double right = m_field.places[std::min(cell.column + 1, m_columnCount - 1)];
        const double bottom = cell.row >= 0 ? m_field.radii[cell.row] : 0;
        const double top = m_field.radii[cell.row + 1];
        const bool isInCell = corner.x >= left - margin && corner.x <= right + margin && corner.y >= bottom - margin &&
                              corner.y <= top + margin;
        return isInCell ? std::optional(Point{std::clamp(corner.x, left, right), std::clamp(corner.y, bottom, top)})
                        : std::nullopt;
    }

    /// Without specks that nails cut off from tips.
    std::vector<PolyLine> CollectLoops()
    {
        const double speck = GetSpacing() / 10;
        std::vector<PolyLine> loops;
        for (Passage& start : m_passages)
        {
            PolyLine loop;
            for (Passage* passage = &start; passage->next != kNone;)
            {
                loop.AddPoint(passage->place);
                if (passage->corner)
                    loop.AddPoint(*passage->corner);
                passage = &m_passages[std::exchange(passage->next, kNone)];
            }
            if (loop.GetPoints().size() < 3)
                continue;
            loop.Close();
            const auto box = loop.GetBoundingBox();
            if (loop.GetPoints().size() > 3 && std::max(box.GetWidth(), box.GetHeight()) > speck)
                loops.push_back(std::move(loop));
        }
        return loops;
    }

    const qdvRotationalField& m_field;
    const ProfileCorners& m_corners;
    Index m_rowCount;
    Index m_columnCount;
    std::vector<Passage> m_passages;
    std::vector<std::vector<RadialPassage>> m_radialPassages;
    /// For each pair of neighbouring radial nails and each axial nail, the index of the first crossing there.
    std::vector<Index> m_firstAxialPassages;
};
} // namespace

std::vector<PolyLine> TraceProfile(const qdvRotationalField& field, const ProfileCorners& corners)
{
    return Tracer(field, corners).Trace();
}
} // namespace Verifier
