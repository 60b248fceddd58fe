#include "qdVerifierCore/src/turning/TurnConvexBody.h"

#include "qdverifiermath/Range.h"

#include <algorithm>
#include <numeric>
#include <vector>

namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint2d<double>;
using Vector = cadcam::qdTPoint3d<double>;

/// Distances from the axis.
struct Radii
{
    double lowest = 0;
    double highest = 0;
    Point farthest; ///< a point of the body at the highest one
};

Point FindNearestOfLine(const Point& from, const Point& to)
{
    const Point along = to - from;
    const double square = Dot(along, along);
    return square > 0 ? from + along * std::clamp(-Dot(from, along) / square, 0., 1.) : from;
}

/// Where the corners get when they are turned: x along the axis, y the distance from it. Of those beyond the limits
/// only the farthest count.
std::vector<Point> TurnCorners(std::span<const Vector> corners, const qdvTurnedSpace& limits)
{
    const auto [first, last] = std::ranges::minmax(corners, {}, &Vector::x);
    std::vector<Point> turned;
    turned.reserve(corners.size());
    for (const Vector& corner : corners)
        if ((corner.x > limits.first && corner.x < limits.last) || corner.x == first.x || corner.x == last.x)
            turned.push_back({corner.x, Length(Point{corner.y, corner.z})});
    std::ranges::sort(turned, {}, &Point::x);
    return turned;
}

/// Measures each point only once, as `std::ranges::max_element` doesn't.
template <class Measure>
Point FindLargest(const std::vector<Point>& points, const Measure& measure)
{
    Point largest = points.front();
    double most = measure(largest);
    for (const Point& point : std::span(points).subspan(1))
        if (const double size = measure(point); size > most)
        {
            most = size;
            largest = point;
        }
    return largest;
}

/// Of all that lies between the points, from 0. It goes from one line between two of them to a nearer one, as long as
/// some point lies before it.
double GetDistance(const std::vector<Point>& points)
{
    constexpr int kMostSteps = 100;
    constexpr double kSame = 1e-12;
    Point a = points.front();
    Point b = a;
    Point nearest = a;
    for (int step = 0; step < kMostSteps; ++step)
    {
        const Point next = FindLargest(points, [&](const Point& p) { return -Dot(p, nearest); });
        const double square = Dot(nearest, nearest);
        if (square - Dot(next, nearest) <= kSame * square)
            break;
        const double side = Cross(a, b);
        if (side != 0 && Cross(b, next) * side >= 0 && Cross(next, a) * side >= 0)
            return 0;
        const Point fromA = FindNearestOfLine(a, next);
        const Point fromB = FindNearestOfLine(b, next);
        const bool isFromA = Dot(fromA, fromA) <= Dot(fromB, fromB);
        nearest = isFromA ? fromA : fromB;
        (isFromA ? b : a) = next;
    }
    return Length(nearest);
}

class TurnedBody
{
public:
    TurnedBody(std::span<const Vector> corners, std::span<const Point> turnedCorners, qdvBodyEdges edges,
        const Range<double>& range, double limit, double tolerance)
        : m_corners(corners),
          m_turnedCorners(turnedCorners),
          m_edges(edges),
          m_range(range),
          m_stretchCount(edges.size() / kEdgesPerStretch),
          m_limit(limit),
          m_tolerance(tolerance)
    {
        if (m_stretchCount > 0)
            SortEdges();
    }

    /// A body that is flat and square to the axis is as thick as the tolerance, or it would part nothing. None when all
    /// lies beyond the place.
    cadcam::qd2dPolygon TraceFlat(double place)
    {
        const auto [lowest, highest, farthest] = GetRadii(place);
        if (highest == 0)
            return {};
        const double first = place - m_tolerance / 2;
        const double last = place + m_tolerance / 2;
        return {{first, lowest}, {last, lowest}, {last, highest}, {first, highest}};
    }

    /// From the first place to the last one.
    cadcam::qd2dPolygon Trace(std::span<const double> places)
    {
        m_slices = {{places.front(), GetRadii(places.front())}};
        for (const double place : places.subspan(1))
            AppendSlices({place, GetRadii(place)}, 0);

        cadcam::qd2dPolygon outline;
        outline.reserve(2 * m_slices.size());
        for (const auto& [place, radii] : m_slices)
            outline.push_back({place, radii.lowest});
        for (auto slice = m_slices.rbegin(); slice != m_slices.rend(); ++slice)
            outline.push_back({slice->place, slice->radii.highest});
        return outline;
    }

private:
    static constexpr std::size_t kEdgesPerStretch = 100;

    struct Slice
    {
        double place;
        Radii radii;
    };

    /// Into the stretches of the range that they reach into, the edges of each one after those of the last.
    void SortEdges()
    {
        const auto forStretches = [this](std::uint32_t edge, const auto& visit)
        {
            const auto [first, last] = std::minmax(m_corners[m_edges[edge].first].x, m_corners[m_edges[edge].second].x);
            if (last >= m_range.first && first <= m_range.last)
                for (std::size_t stretch = GetStretch(first); stretch <= GetStretch(last); ++stretch)
                    visit(m_ends[stretch]);
        };
        m_ends.assign(m_stretchCount + 1, 0);
        for (std::uint32_t edge = 0; edge < m_edges.size(); ++edge)
            forStretches(edge, [](std::uint32_t& count) { ++count; });
        std::exclusive_scan(m_ends.begin(), m_ends.end(), m_ends.begin(), 0u);
        m_sorted.resize(m_ends.back());
        for (std::uint32_t edge = 0; edge < m_edges.size(); ++edge)
            forStretches(edge, [&](std::uint32_t& end) { m_sorted[end++] = edge; });
    }

    void AppendSlices(const Slice& next, int depth)
    {
        constexpr int kDeepest = 20;
        const Slice last = m_slices.back();
        const double middle = (last.place + next.place) / 2;
        const Radii radii = GetRadii(middle);
        if (depth < kDeepest && !(IsStraight(last.radii.lowest, radii.lowest, next.radii.lowest) &&
                                    IsHighestStraight(last, radii.highest, next)))
        {
            AppendSlices({middle, radii}, depth + 1);
            AppendSlices(next, depth + 1);
            return;
        }
        m_slices.push_back(next);
    }

    /// Of a radius that can only sag between two places, like that of a straight line or the lowest one of a convex
    /// body: whether it does so within the tolerance, or all of it lies beyond the limit.
    bool IsStraight(double from, double between, double to) const
    {
        return from + to - 2 * between <= 2 * m_tolerance ||
               std::min({between, 2 * between - from, 2 * between - to}) > m_limit;
    }

    /// The highest radius sags, too, but bulges at corners, so that the middle may lie on a straight line by chance.
    /// Yet it is never below that of the line between the farthest points, which is in the body.
    bool IsHighestStraight(const Slice& from, double between, const Slice& to) const
    {
        const double first = from.radii.highest;
        const double last = to.radii.highest;
        const auto corner = std::ranges::upper_bound(m_turnedCorners, from.place, {}, &Point::x);
        const auto end = std::ranges::lower_bound(corner, m_turnedCorners.end(), to.place, {}, &Point::x);
        if (corner == end)
            return IsStraight(first, between, last);
        const double slope = (last - first) / (to.place - from.place);
        const auto bulges = [&](const Point& p) { return p.y > first + slope * (p.x - from.place) + m_tolerance; };
        return IsStraight(first, Length(from.radii.farthest + to.radii.farthest) / 2, last) &&
               (std::min(first, last) > m_limit || std::none_of(corner, end, bulges));
    }

    /// The section across the axis lies between the points where the edges pass it.
    Radii GetRadii(double place)
    {
        m_points.clear();
        const auto addPoint = [&](const std::pair<std::uint32_t, std::uint32_t>& edge)
        {
            const Vector& a = m_corners[edge.first];
            const Vector& b = m_corners[edge.second];
            if ((a.x < place && b.x < place) || (a.x > place && b.x > place))
                return;
            const double share = a.x == b.x ? 0 : (place - a.x) / (b.x - a.x);
            m_points.push_back({a.y + (b.y - a.y) * share, a.z + (b.z - a.z) * share});
        };
        if (m_stretchCount == 0)
            std::ranges::for_each(m_edges, addPoint);
        else
        {
            const std::size_t stretch = GetStretch(place);
            for (std::uint32_t i = stretch == 0 ? 0 : m_ends[stretch - 1]; i < m_ends[stretch]; ++i)
                addPoint(m_edges[m_sorted[i]]);
        }
        if (m_points.empty())
            return {};
        const Point farthest = FindLargest(m_points, [](const Point& p) { return Dot(p, p); });
        return {GetDistance(m_points), Length(farthest), farthest};
    }

    std::size_t GetStretch(double place) const
    {
        const double share = std::clamp((place - m_range.first) / (m_range.last - m_range.first), 0., 1.);
        return std::min(static_cast<std::size_t>(share * m_stretchCount), m_stretchCount - 1);
    }

    std::span<const Vector> m_corners;
    std::span<const Point> m_turnedCorners; ///< by their places on the axis
    qdvBodyEdges m_edges;
    Range<double> m_range;
    std::size_t m_stretchCount;          ///< equal parts of the range; 0 for a few edges, which aren't sorted
    std::vector<std::uint32_t> m_sorted; ///< edges by stretch
    std::vector<std::uint32_t> m_ends;   ///< of each stretch among them
    double m_limit;
    double m_tolerance;
    std::vector<Point> m_points;
    std::vector<Slice> m_slices;
};

/// Of corners, all when there are few, and of the limits where the body goes beyond.
std::vector<double> ChoosePlaces(std::span<const Point> turnedCorners, const qdvTurnedSpace& limits)
{
    constexpr std::size_t kMany = 16;
    std::vector<double> places;
    const auto add = [&](const Point& corner) { places.push_back(std::clamp(corner.x, limits.first, limits.last)); };
    for (std::size_t i = 0; i < turnedCorners.size(); i += 1 + turnedCorners.size() / kMany)
        add(turnedCorners[i]);
    add(turnedCorners.back());
    places.erase(std::ranges::unique(places).begin(), places.end());
    return places;
}
} // namespace

cadcam::qd2dPolygon TurnConvexBody(
    std::span<const Vector> corners, qdvBodyEdges edges, const qdvTurnedSpace& limits, double tolerance)
{
    const std::vector<Point> turnedCorners = TurnCorners(corners, limits);
    const std::vector<double> places = ChoosePlaces(turnedCorners, limits);
    TurnedBody body(corners, turnedCorners, edges, {places.front(), places.back()}, limits.radius, tolerance);
    return places.size() > 1 ? body.Trace(places) : body.TraceFlat(places.front());
}
} // namespace Verifier
