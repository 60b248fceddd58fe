#include "qdVerifierCore/src/turning/qdvRotationalField.h"

#include "foundation/ParallelFor.h"
#include "foundation/Require.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/UniteIntervals.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/turning/TraceProfile.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>
#include <numbers>
#include <optional>
#include <span>

namespace Verifier
{
namespace
{
using Interval = qdvRotationalField::Interval;
using End = qdvRotationalField::End;
using Intervals = qdvRotationalField::Intervals;
using Point = cadcam::qdTPoint2d<double>;
using Scaling = qdvListSurface::Scaling;

/// Joins intervals that overlap or nearly touch, and drops tiny ones.
void Unite(Intervals& intervals, double tolerance)
{
    SI::UniteIntervals(intervals, tolerance, [](const End& end) { return end.place; });
    std::erase_if(intervals,
        [tolerance](const Interval& interval) { return interval.high.place - interval.low.place <= tolerance; });
}

Point NormalizedOr(const Point& normal, const Point& otherwise)
{
    constexpr double kShortest = 1e-6;
    return Length(normal) > kShortest ? Normalized(normal) : otherwise;
}

/// A point of the surface, with the axis along x.
struct Spot
{
    cadcam::qdTPoint3d<double> place; ///< beside the axis, so x is 0
    cadcam::qdTPoint3d<double> normal;

    /// How far it is round the axis from where its plane comes nearest to that; about 0 on turned surfaces.
    double GetWayRound() const { return Cross(normal, place).x; }
};

/// The edge where the planes at two spots meet, if it is a corner of the section and within reach of both.
std::optional<End> FindEdge(const Spot& a, const Spot& b, double reach)
{
    constexpr cadcam::qdTPoint3d<double> kAxis{1, 0, 0};
    constexpr double kLeastTurn = 1e-3;
    const auto way = Cross(a.normal, b.normal);
    if (way.x < kLeastTurn || Dot(a.normal, b.normal) > ProfileCorners().cosine)
        return {};
    const auto edge =
        (Cross(b.normal, kAxis) * Dot(a.normal, a.place) + Cross(kAxis, a.normal) * Dot(b.normal, b.place)) / way.x;
    if (!(Length(edge - a.place) <= reach && Length(edge - b.place) <= reach))
        return {};
    const double radius = Length(edge);
    return End{radius, Normalized(Point{-Dot(way, edge) / radius, way.x})};
}

/// A board whose nails run across the axis. Each nail passes through rings of material, and shows their radii.
class CrossBoard
{
public:
    CrossBoard(const qdvListSurface& board, std::uint32_t axis)
        : m_board(board),
          m_isAxisFirst((board.GetDirection() + 1) % 3 == axis),
          m_across(m_isAxisFirst ? board.GetSecondAxis() : board.GetFirstAxis())
    {
    }

    const Scaling& GetPlaces() const { return m_isAxisFirst ? m_board.GetFirstAxis() : m_board.GetSecondAxis(); }

    void AppendRadii(std::int32_t place, Intervals& radii) const
    {
        for (std::int32_t line = 0; line < m_across.count; ++line)
        {
            const qdvNail& nail = GetNail(place, line);
            for (std::size_t i = 0; i + 1 < nail.size(); i += 2)
                radii.push_back(GetRadii(nail[i], nail[i + 1], place, line));
        }
    }

    const Scaling& GetAcross() const { return m_across; }

    Range<std::int32_t> FindLinesNear(const Spot& spot, double reach) const
    {
        const double beside = m_isAxisFirst ? spot.place.y : spot.place.z;
        return SI::FindLines(m_across, {static_cast<float>(beside - reach), static_cast<float>(beside + reach)});
    }

    /// Calls `use(spot)` with both ends of some nails at a place.
    template <class Use>
    void ForEnds(std::int32_t place, const Range<std::int32_t>& lines, const Use& use) const
    {
        for (std::int32_t line = lines.first; line <= lines.last; ++line)
            if (const qdvNail& nail = GetNail(place, line); !nail.empty())
                for (const qdvSurfaceElement& point : {nail.front(), nail.back()})
                    use(GetSpot(point, m_across.GetCoordinate(line)));
    }

private:
    const qdvNail& GetNail(std::int32_t place, std::int32_t line) const
    {
        return m_isAxisFirst ? m_board.FindNail(place, line) : m_board.FindNail(line, place);
    }

    Spot GetSpot(const qdvSurfaceElement& point, double beside) const
    {
        const double height = GetHeight(point);
        const cadcam::qdTPoint3d<double> normal(point.data.normal);
        return m_isAxisFirst ? Spot{{0, beside, height}, normal}
                             : Spot{{0, height, beside}, {normal.y, normal.z, normal.x}};
    }

    End GetEnd(const qdvSurfaceElement& point, double beside) const
    {
        const double height = GetHeight(point);
        const double radius = std::hypot(height, beside);
        const cadcam::qdTPoint3d<double> normal(point.data.normal);
        const auto [along, across] = m_isAxisFirst ? std::pair(normal.x, normal.y) : std::pair(normal.y, normal.x);
        const double outwards = radius > 0 ? (across * beside + normal.z * height) / radius : 0;
        return {radius, {along, outwards}};
    }

    /// How near to the axis material reaches that passes some heights on a nail, counted from the axis. What lies
    /// between two lines no nail shows. So it goes on to the axis or, farther away, to the next line if there is
    /// material at the same heights, unless a groove may lie between them.
    double FindLeastRadius(std::int32_t place, std::int32_t line, Range<double> heights) const
    {
        double beside = m_across.GetCoordinate(line);
        if (std::abs(beside) <= 0.501 * m_across.spacing)
            return PassesAxis(heights) ? 0 : std::hypot(beside, std::clamp(0.0, heights.first, heights.last));
        const std::int32_t next = line + (beside > 0 ? -1 : 1);
        if (const qdvNail& nail = GetNail(place, next); nail.size() == 2)
        {
            const double low = std::max(heights.first, GetHeight(nail.front()));
            const double high = std::min(heights.last, GetHeight(nail.back()));
            if (low < high)
            {
                beside = m_across.GetCoordinate(next);
                heights = {low, high};
            }
        }
        return std::hypot(beside, std::clamp(0.0, heights.first, heights.last));
    }

    static bool PassesAxis(const Range<double>& heights) { return heights.first < 0 && heights.last > 0; }

    double GetHeight(const qdvSurfaceElement& point) const
    {
        return static_cast<double>(m_board.GetBase()) + point.height;
    }

    Interval GetRadii(
        const qdvSurfaceElement& entry, const qdvSurfaceElement& exit, std::int32_t place, std::int32_t line) const
    {
        constexpr double kSame = 0.01; // in nail distances; the surface of a bore goes on there
        const double beside = m_across.GetCoordinate(line);
        End low = GetEnd(entry, beside);
        End high = GetEnd(exit, beside);
        if (low.place > high.place)
            std::swap(low, high);
        const Range<double> heights{GetHeight(entry), GetHeight(exit)};
        if (const double least = FindLeastRadius(place, line, heights);
            PassesAxis(heights) || least < low.place - kSame * m_across.spacing)
            low = {least, {0, -1}};
        low.normal = NormalizedOr({low.normal.x, std::min(low.normal.y, 0.0)}, {0, -1});
        high.normal = NormalizedOr({high.normal.x, std::max(high.normal.y, 0.0)}, {0, 1});
        return {low, high};
    }

    const qdvListSurface& m_board;
    bool m_isAxisFirst;
    const Scaling& m_across;
};

/// The radii at which the field has axial nails: the distances of the board's grid lines from the axis, and
/// `refineFactor - 1` others between each two.
std::vector<double> MakeRadii(const Scaling& across, double largest, int refineFactor)
{
    constexpr double kLeast = 0.01; ///< as a share of the spacing
    const double spacing = static_cast<double>(across.spacing) / refineFactor;
    double radius = across.start - std::floor(across.start / spacing) * spacing;
    std::vector<double> radii{0};
    for (; radii.back() <= largest; radius += spacing)
        if (radius > kLeast * spacing)
            radii.push_back(radius);
    return radii;
}

/// The refinement that the caller wants, or by default a finer one for thin stocks, which have few radii.
int ChooseRefineFactor(int wanted, double largestRadius, double spacing)
{
    misc::Require(wanted >= 0, "Verifier::GetRefineFactorIfNotSet: Turning refine factor must be set to a value >= 0");
    constexpr double kManyRadii = 2000;
    constexpr double kFinest = 5;
    return wanted > 0 ? wanted : static_cast<int>(std::clamp(kManyRadii / (largestRadius / spacing + 1), 1., kFinest));
}

struct Line
{
    std::int32_t i;
    std::int32_t j;
    double radius;
};

/// All nails along the axis, sorted by their distance from it.
std::vector<Line> FindLines(const qdvListSurface& board)
{
    std::vector<Line> lines;
    for (std::int32_t j = 0; j < board.GetSecondAxis().count; ++j)
        for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
            lines.push_back({i, j,
                std::hypot(
                    double(board.GetFirstAxis().GetCoordinate(i)), double(board.GetSecondAxis().GetCoordinate(j)))});
    std::ranges::sort(lines, {}, &Line::radius);
    return lines;
}

/// The nails at about this distance from the axis.
std::span<const Line> FindLinesAt(double radius, std::span<const Line> lines, double spacing)
{
    /// As a share of the spacing: how much farther from the radius than the nearest nail others may be.
    constexpr double kShare = 0.05;
    const auto above = std::ranges::lower_bound(lines, radius, {}, &Line::radius);
    double reach = std::numeric_limits<double>::max();
    if (above != lines.end())
        reach = above->radius - radius;
    if (above != lines.begin())
        reach = std::min(reach, radius - std::prev(above)->radius);
    reach += kShare * spacing;
    const auto first = std::ranges::lower_bound(lines, radius - reach, {}, &Line::radius);
    return {first, std::ranges::upper_bound(first, lines.end(), radius + reach, {}, &Line::radius)};
}

/// Moves an end of an axial nail along the surface to the given radius nearby.
End GetEndAtRadius(const qdvListSurface& board, const qdvSurfaceElement& point, const Line& line, double radius,
    const Point& otherwise)
{
    constexpr double kFlattest = 0.01;
    const cadcam::qdTPoint3d<double> normal(point.data.normal);
    const double x = board.GetFirstAxis().GetCoordinate(line.i);
    const double y = board.GetSecondAxis().GetCoordinate(line.j);
    const double outwards = line.radius > 0 ? (normal.x * x + normal.y * y) / line.radius : 0;
    const Point turned = NormalizedOr({normal.z, outwards}, otherwise);
    double place = static_cast<double>(board.GetBase()) + point.height;
    if (std::abs(turned.x) > kFlattest)
        place += (line.radius - radius) * turned.y / turned.x;
    return {place, turned};
}

/// The next spot round the axis, if there is one nearby.
std::optional<Spot> FindNext(std::span<const CrossBoard> boards, std::int32_t place, const Spot& spot, double reach)
{
    std::optional<Spot> next;
    double least = std::numbers::pi;
    const auto compare = [&](const Spot& other)
    {
        const double angle = std::atan2(Cross(spot.place, other.place).x, Dot(spot.place, other.place));
        if (!(angle > 0 && angle < least && Length(other.place - spot.place) <= reach))
            return;
        next = other;
        least = angle;
    };
    for (const CrossBoard& board : boards)
        board.ForEnds(place, board.FindLinesNear(spot, reach), compare);
    return next;
}

/// Lets the material reach to its farthest edge, as that of a square bar, if it passes between nails. There the surface
/// first leads away from the axis, and at the next spot back to it. No edge goes beyond a turned surface.
void ExtendToEdge(std::span<const CrossBoard> boards, std::int32_t place, End& farthest)
{
    constexpr double kLeast = 0.01; // as a share of the reach; less is due to rounding
    const double reach = std::hypot(boards[0].GetAcross().spacing, boards[1].GetAcross().spacing);
    const double least = kLeast * reach;
    End edge = farthest;
    bool isTurned = false;
    const auto lookAt = [&](const Spot& spot)
    {
        const double missing = farthest.place - Length(spot.place);
        const double way = spot.GetWayRound();
        isTurned |= missing < least && std::abs(way) <= least;
        if (isTurned || missing > reach || way <= least)
            return;
        if (const auto next = FindNext(boards, place, spot, reach); next && next->GetWayRound() < -least)
            if (const auto found = FindEdge(spot, *next, reach); found && found->place > edge.place)
                edge = *found;
    };
    for (const CrossBoard& board : boards)
        board.ForEnds(place, {0, board.GetAcross().count - 1}, lookAt);
    if (!isTurned)
        farthest = edge;
}

/// The radial nails of the field between two places, from both boards across the axis.
std::vector<Intervals> FindRadialNails(
    std::span<const CrossBoard> boards, const Range<std::int32_t>& places, double tolerance)
{
    std::vector<Intervals> nails(std::max(0, places.last - places.first + 1));
    misc::ParallelFor(static_cast<std::int32_t>(nails.size()),
        [&](std::int32_t i)
        {
            for (const CrossBoard& board : boards)
                board.AppendRadii(places.first + i, nails[i]);
            Unite(nails[i], tolerance);
            if (!nails[i].empty())
                ExtendToEdge(boards, places.first + i, nails[i].back().high);
        });
    return nails;
}

std::vector<Intervals> FindAxialNails(
    const qdvListSurface& board, std::span<const Line> lines, const std::vector<double>& radii, double tolerance)
{
    std::vector<Intervals> nails;
    for (const double radius : radii)
    {
        Intervals& nail = nails.emplace_back();
        for (const Line& line : FindLinesAt(radius, lines, board.GetFirstAxis().spacing))
        {
            const qdvNail& source = board.GetNail(line.i, line.j);
            for (std::size_t i = 0; i + 1 < source.size(); i += 2)
                nail.push_back({GetEndAtRadius(board, source[i], line, radius, {-1, 0}),
                    GetEndAtRadius(board, source[i + 1], line, radius, {1, 0})});
        }
        Unite(nail, tolerance);
    }
    return nails;
}

/// For each space between two radial nails, how far out a thin disc there reaches that neither of them shows; 0 if
/// there is none.
std::vector<double> FindEdgesOfThinDiscs(
    const qdvListSurface& board, std::span<const Line> lines, const std::vector<double>& places)
{
    const auto findGap = [&](const qdvSurfaceElement& point)
    { return std::ranges::upper_bound(places, board.GetBase() + point.height) - places.begin(); };
    std::vector<double> edges(places.size() + 1);
    for (const Line& line : lines)
    {
        const qdvNail& nail = board.GetNail(line.i, line.j);
        for (std::size_t i = 0; i + 1 < nail.size(); i += 2)
            if (const auto gap = findGap(nail[i]); gap == findGap(nail[i + 1]))
                edges[gap] = line.radius;
    }
    return edges;
}
} // namespace

qdvRotationalField CreateRotationalField(
    const qdvWorkpiece& stock, VerifierUtil::TurningRotaryAxis axis, int refineFactor, const Range<float>& part)
{
    misc::Require(stock.HasLevelNails(),
        "Verifier::qdvExtFieldTurningSpaceAdapters::qdvExtFieldTurningSpaceAdapters: Cannot create "
        "rotational field for 5x-legacy model!");
    const auto coordinate = static_cast<std::uint32_t>(axis);
    const auto boards = stock.FindExtended()->GetSurfaces();
    const qdvListSurface& parallel = boards[coordinate];
    const CrossBoard crossBoards[] = {
        {boards[(coordinate + 1) % 3], coordinate}, {boards[(coordinate + 2) % 3], coordinate}};
    const Scaling& along = crossBoards[0].GetPlaces();
    const Range<std::int32_t> places = SI::FindLines(along, part);
    const double tolerance = stock.GetRelativeEpsilon();

    qdvRotationalField field;
    field.radialNails = FindRadialNails(crossBoards, places, tolerance);
    double largestRadius = 0;
    for (const Intervals& nail : field.radialNails)
        if (!nail.empty())
            largestRadius = std::max(largestRadius, nail.back().high.place);
    for (std::int32_t i = 0; i < along.count; ++i)
        field.places.push_back(along.GetCoordinate(i));
    const std::vector<Line> lines = FindLines(parallel);
    field.radii = FindEdgesOfThinDiscs(parallel, lines, field.places);
    const auto keepPart = [&](std::vector<double>& values, std::int32_t end)
    {
        values.resize(end);
        values.erase(values.begin(), values.begin() + places.first);
    };
    keepPart(field.places, places.last + 1);
    keepPart(field.radii, places.last + 2);
    largestRadius = std::max(largestRadius, std::ranges::max(field.radii));
    const int factor = ChooseRefineFactor(refineFactor, largestRadius, parallel.GetFirstAxis().spacing);
    std::ranges::copy(MakeRadii(parallel.GetFirstAxis(), largestRadius, factor), std::back_inserter(field.radii));
    std::ranges::sort(field.radii);
    field.radii.erase(std::ranges::unique(field.radii).begin(), field.radii.end());
    field.axialNails = FindAxialNails(parallel, lines, field.radii, tolerance);
    field.axialNails.back().clear(); // it may have met the stock's rim, but must be outside
    return field;
}
} // namespace Verifier
