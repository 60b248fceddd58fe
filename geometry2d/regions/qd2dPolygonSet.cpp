/*
 * Unites, grows and splits polygons with Boost.Polygon on a grid of whole numbers. Points are
 * multiplied by one scale on the way in and divided by it on the way out. `Add` only queues pieces
 * in a `PieceCollector`; whatever reads the region goes through `Data::GetSet`, which first moves
 * the queue into the set. `Grow` and `Simplify` change the set directly, so they have to read its
 * parts before that.
 */
#include "geometry2d/regions/qd2dPolygonSet.h"

#include <boost/polygon/polygon.hpp>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>

namespace cadcam
{
namespace
{
namespace bp = boost::polygon;

using Coordinate = std::int32_t;
using GridPoint = bp::point_data<Coordinate>;
using GridPolygon = bp::polygon_data<Coordinate>;
using Set = bp::polygon_set_data<Coordinate>;

using WithHoles = bp::polygon_with_holes_data<Coordinate>;

// A quarter of what a signed 32 bit number holds, so that capsules may reach past it and the
// difference of two coordinates still fits. For a largest coordinate of 1000 the scale is
// 536870.912 and a step about 0.0000019.
constexpr double kLargestGridCoordinate = 1 << 29;

qdTPoint2d<double> ToPoint(const GridPoint& point)
{
    return {static_cast<double>(point.x()), static_cast<double>(point.y())};
}

/// All that is no farther from a line than its corners are from its ends.
GridPolygon MakeCapsule(const GridPoint& from, const GridPoint& to, const std::vector<qdTPoint2d<double>>& halfCircle)
{
    const double alongX = static_cast<double>(to.x()) - from.x();
    const double alongY = static_cast<double>(to.y()) - from.y();
    const double length = std::hypot(alongX, alongY);
    // The two ends must differ, or this divides by 0. `Grow` skips such lines.
    const qdTPoint2d<double> along{alongX / length, alongY / length};
    std::vector<GridPoint> corners;
    corners.reserve(2 * halfCircle.size());
    const auto addCorners = [&](const GridPoint& center, double side)
    {
        for (const auto& [ahead, left] : halfCircle)
            corners.emplace_back(
                static_cast<Coordinate>(std::lround(center.x() + side * (ahead * along.x - left * along.y))),
                static_cast<Coordinate>(std::lround(center.y() + side * (ahead * along.y + left * along.x))));
    };
    // Side -1 turns the half circle by 180 degrees, so the corners run counter-clockwise in one
    // go: round `to` from its right to its left, then round `from` from its left to its right.
    addCorners(to, 1);
    addCorners(from, -1);
    return {corners.begin(), corners.end()};
}

/// From the right of a line that goes along X round its end to its left.
std::vector<qdTPoint2d<double>> MakeHalfCircle(double radius, double tolerance)
{
    constexpr int kFewest = 4;
    constexpr int kMost = 64;
    // A chord over the angle 2 * halfStep lies up to radius * (1 - cos(halfStep)) inside the
    // circle, and that is set equal to the tolerance. Radius 100 and tolerance 1 give 0.1415, so
    // pi / 0.283 = 11.1 becomes 12 steps.
    const double halfStep = std::acos(std::clamp(1 - tolerance / radius, -1.0, 1.0));
    // The 1e-3 avoids a division by 0 when the tolerance is 0. With 64 steps the chords are off by
    // about 0.0003 of the radius, however small the tolerance.
    const int steps =
        std::clamp(static_cast<int>(std::ceil(std::numbers::pi / std::max(2 * halfStep, 1e-3))), kFewest, kMost);
    std::vector<qdTPoint2d<double>> points;
    for (int i = 0; i <= steps; ++i)
    {
        const double angle = std::numbers::pi * (static_cast<double>(i) / steps - 0.5);
        points.push_back({radius * std::cos(angle), radius * std::sin(angle)});
    }
    return points;
}

/// Unites pieces in small groups, then these, and so on. Many that nearly coincide would cross each other everywhere.
class PieceCollector
{
public:
    template <class Piece>
    void Add(const Piece& piece)
    {
        constexpr std::size_t kGroup = 8;
        m_levels.front().insert(piece);
        ++m_count;
        std::size_t size = kGroup;
        // Works like a binary counter. After 8 pieces level 0 moves to level 1; after 16 it does
        // so again, and then level 1 with its 16 pieces moves to level 2. After 24 just level 0
        // moves.
        for (std::size_t level = 0; m_count % size == 0; ++level, size *= 2)
        {
            // Has to happen before the references to the levels are taken, as a growing vector
            // moves its elements.
            if (level + 1 == m_levels.size())
                m_levels.emplace_back();
            MoveLevel(m_levels[level], m_levels[level + 1]);
        }
    }

    void MoveTo(Set& set)
    {
        if (m_count == 0)
            return;
        for (Set& level : m_levels)
            MoveLevel(level, set);
        set.clean();
        m_count = 0;
    }

private:
    static void MoveLevel(Set& from, Set& to)
    {
        from.clean();
        to.insert(from);
        from.clear();
    }

    std::vector<Set> m_levels = std::vector<Set>(1);
    std::size_t m_count = 0;
};

/// Leaves out corners that lie near the line between their neighbours.
template <class Corners>
std::vector<GridPoint> SimplifyRing(const Corners& ring, double tolerance)
{
    // Bounds the work, as `isNear` goes through all corners in between again at each step. At most
    // 48 corners in a row are left out.
    constexpr std::size_t kLongest = 50;
    const std::vector<GridPoint> corners(ring.begin(), ring.end());
    std::vector<GridPoint> kept;
    for (std::size_t first = 0; first < corners.size();)
    {
        kept.push_back(corners[first]);
        const qdTPoint2d<double> from = ToPoint(corners[first]);
        const auto isNear = [&](std::size_t last)
        {
            const qdTPoint2d<double> along = ToPoint(corners[last]) - from;
            return std::all_of(corners.begin() + first + 1, corners.begin() + last,
                [&](const GridPoint& corner)
                {
                    const qdTPoint2d<double> beside = ToPoint(corner) - from;
                    // A corner behind the start, or farther from it than the end is, stays even if
                    // it lies on the line; otherwise a spike would vanish. The cross product
                    // divided by the length is the distance: for (50, 2) beside (100, 0) it is 200
                    // / 100 = 2.
                    return Dot(beside, along) >= 0 && Dot(beside, beside) <= Dot(along, along) &&
                           std::abs(Cross(beside, along)) <= tolerance * Length(along);
                });
        };
        std::size_t next = first + 1;
        // The last corner is never jumped over, so the first and the last one always stay.
        while (next + 1 < corners.size() && next + 1 - first < kLongest && isNear(next + 1))
            ++next;
        first = next;
    }
    return kept;
}

template <class Corners>
qd2dPolygonSet::Polygon ToPolygon(const Corners& corners, double scale)
{
    qd2dPolygonSet::Polygon polygon;
    for (const GridPoint& corner : corners)
        polygon.push_back({corner.x() / scale, corner.y() / scale});
    if (polygon.size() > 1 && polygon.front() == polygon.back())
        polygon.pop_back();
    return polygon;
}
} // namespace

struct qd2dPolygonSet::Data
{
    std::vector<WithHoles> GetParts()
    {
        std::vector<WithHoles> parts;
        GetSet().get(parts);
        return parts;
    }

    const Set& GetSet()
    {
        // Const methods get here too and change the data, so two threads mustn't read the same set
        // at once.
        pieces.MoveTo(set);
        return set;
    }

    Set set;
    PieceCollector pieces; ///< that are not in the set yet
};

qd2dPolygonSet::qd2dPolygonSet(double largestCoordinate)
    : m_data(std::make_unique<Data>()), m_scale(kLargestGridCoordinate / largestCoordinate)
{
}

// Defined here because `Data` is complete only here. A set that was moved from has no data left
// and may only be destroyed.
qd2dPolygonSet::qd2dPolygonSet(qd2dPolygonSet&& other) noexcept = default;
qd2dPolygonSet::~qd2dPolygonSet() = default;

void qd2dPolygonSet::Add(std::span<const Point> polygon)
{
    const auto toGrid = [this](double place)
    {
        // Without the clamp a place far beyond the largest coordinate would overflow the cast.
        return static_cast<Coordinate>(
            std::lround(std::clamp(place * m_scale, -kLargestGridCoordinate, kLargestGridCoordinate)));
    };
    std::vector<GridPoint> corners;
    corners.reserve(polygon.size());
    // Drops a corner that falls on the same grid point as the one before. If fewer than three
    // remain, the polygon has no area and is left out.
    for (const Point& point : polygon)
        if (const GridPoint corner(toGrid(point.x), toGrid(point.y)); corners.empty() || corners.back() != corner)
            corners.push_back(corner);
    if (corners.size() > 2)
        m_data->pieces.Add(GridPolygon(corners.begin(), corners.end()));
}

void qd2dPolygonSet::Grow(double distance, double tolerance)
{
    const double radius = std::abs(distance) * m_scale;
    if (radius < 1)
        return;
    const auto halfCircle = MakeHalfCircle(radius, tolerance * m_scale);
    PieceCollector capsules;
    const auto addBorder = [&](auto first, auto end)
    {
        for (auto from = first; from != end; ++from)
        {
            const auto to = std::next(from) == end ? first : std::next(from);
            if (*from != *to)
                capsules.Add(MakeCapsule(*from, *to, halfCircle));
        }
    };
    for (const auto& part : m_data->GetParts())
    {
        addBorder(part.begin(), part.end());
        for (auto hole = part.begin_holes(); hole != part.end_holes(); ++hole)
            addBorder(hole->begin(), hole->end());
    }
    Set border;
    capsules.MoveTo(border);
    using namespace bp::operators;
    // The capsules together cover what lies within the distance on both sides of the border. With
    // distance 1 a square of side 10 gets side 12 and round corners when this band is added, and
    // side 8 with sharp corners when it is taken away.
    if (distance > 0)
        m_data->set += border;
    else
        m_data->set -= border;
}

void qd2dPolygonSet::Simplify(double tolerance)
{
    PieceCollector pieces;
    for (const WithHoles& part : m_data->GetParts())
    {
        const auto outline = SimplifyRing(part, tolerance * m_scale);
        std::vector<GridPolygon> holes;
        for (auto hole = part.begin_holes(); hole != part.end_holes(); ++hole)
            if (const auto corners = SimplifyRing(*hole, tolerance * m_scale); corners.size() > 2)
                holes.emplace_back(corners.begin(), corners.end());
        WithHoles simple(outline.begin(), outline.end());
        simple.set_holes(holes.begin(), holes.end());
        pieces.Add(simple);
    }
    // The old region has to go first, as `MoveTo` only adds to what the set holds.
    m_data->set.clear();
    pieces.MoveTo(m_data->set);
}

std::vector<qd2dPolygonSet::Polygon> qd2dPolygonSet::GetHoles() const
{
    std::vector<Polygon> holes;
    for (const auto& part : m_data->GetParts())
        for (auto hole = part.begin_holes(); hole != part.end_holes(); ++hole)
            holes.push_back(ToPolygon(*hole, m_scale));
    return holes;
}

std::vector<qd2dPolygonSet::Polygon> qd2dPolygonSet::GetPolygons() const
{
    // This type has no room for holes, which makes the library cut them open to the outline.
    std::vector<GridPolygon> parts;
    m_data->GetSet().get(parts);
    std::vector<Polygon> polygons;
    for (const GridPolygon& part : parts)
        polygons.push_back(ToPolygon(part, m_scale));
    return polygons;
}

std::vector<qd2dPolygonSet::Trapezoid> qd2dPolygonSet::GetTrapezoids() const
{
    std::vector<GridPolygon> parts;
    m_data->GetSet().get_trapezoids(parts);
    std::vector<Trapezoid> trapezoids;
    for (const GridPolygon& part : parts)
    {
        const auto [first, last] = std::ranges::minmax(part, {}, [](const GridPoint& corner) { return corner.x(); });
        const auto findHeights = [&part](Coordinate place)
        {
            std::pair<Coordinate, Coordinate> heights(kLargestGridCoordinate, -kLargestGridCoordinate);
            for (const GridPoint& corner : part)
                if (corner.x() == place)
                    heights = {std::min(heights.first, corner.y()), std::max(heights.second, corner.y())};
            return heights;
        };
        if (first.x() == last.x())
            continue;
        // Where a triangle ends in a single corner, low and high are the same. The corners (0, 0),
        // (4, 0), (4, 2) give 0 and 0 at x = 0, but 0 and 2 at x = 4.
        const auto [lowFirst, highFirst] = findHeights(first.x());
        const auto [lowLast, highLast] = findHeights(last.x());
        trapezoids.push_back({first.x() / m_scale, last.x() / m_scale, lowFirst / m_scale, lowLast / m_scale,
            highFirst / m_scale, highLast / m_scale});
    }
    return trapezoids;
}
} // namespace cadcam
