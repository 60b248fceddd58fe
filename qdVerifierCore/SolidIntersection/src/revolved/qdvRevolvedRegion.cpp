/*
 * Holds a flat region as a list of straight and round edges, and tells where lines along or across
 * the turning axis pass through it. Outlines come in through `Add`; `AddLoop` closes them, gives
 * them a uniform direction and updates the limits and the tolerance. `FindRadii` and `FindLengths`
 * share one search, whose template arguments say which coordinate is fixed. The ends it returns
 * remember their edge, so `GetNormal` needs computing only for those that matter.
 */
#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedRegion.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/split/qd2dQuadrantSplit.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace Verifier::SI
{
namespace
{
constexpr double kSameShare = 1e-6; ///< as a share of the region's size

using Point = qdvRevolvedRegion::Point;

void Extend(Range<double>& range, double value)
{
    range = {std::min(range.first, value), std::max(range.last, value)};
}
} // namespace

void qdvRevolvedRegion::Add(const cadcam::qd2dContour<float>& outline)
{
    // `GetPlaceAt` returns a single place for an edge and a line, so it depends on arcs that stay
    // within a quarter of their circle.
    const auto pieces = SplitContour(outline, 0);
    std::vector<Edge> loop;
    for (const auto& piece : pieces.GetElements())
    {
        const Point from(piece->GetStartPoint());
        const Point to(piece->GetEndPoint());
        if (const auto* const arc = dynamic_cast<const cadcam::qd2dArc<float>*>(&*piece))
            loop.push_back({from, to, Point(arc->GetCenter()), arc->GetRadius()});
        else if (from != to)
            loop.push_back({.from = from, .to = to, .center = {}});
    }
    AddLoop(std::move(loop), false);
}

void qdvRevolvedRegion::Add(const cadcam::qd2dRegion& region, double tolerance, const Point& way)
{
    for (const cadcam::qd2dPolygon& polygon : region)
    {
        std::vector<Edge> loop;
        // The remainder leads back to the start: of four corners, the last side runs from corner 3
        // to corner 0.
        for (std::size_t i = 0; i < polygon.size(); ++i)
            loop.push_back({.from = polygon[i], .to = polygon[(i + 1) % polygon.size()], .center = {}});
        AddLoop(std::move(loop), cadcam::IsHole(polygon), tolerance, way);
    }
}

/// Whether every line across the outline meets it exactly twice: on the way round, the coordinate rises once and falls
/// once.
template <double Point::*Fixed>
bool qdvRevolvedRegion::IsPassedTwice(const std::vector<Edge>& loop)
{
    // A rectangle's sides go right, nowhere, left, nowhere. The first round ends with left, the
    // second counts the turns to right and back to left, which makes 2. An outline with a notch
    // across this direction turns four times or more. Arcs need no special care as long as their
    // coordinate doesn't turn back between their ends.
    int turnCount = 0;
    double last = 0;
    for (int round = 0; round < 2; ++round) // the first round only finds the direction of the last edge
        for (const Edge& edge : loop)
        {
            const double way = edge.to.*Fixed - edge.from.*Fixed;
            if (way == 0)
                continue;
            turnCount += round == 1 && way * last < 0;
            last = way > 0 ? 1 : -1;
        }
    return turnCount == 2;
}

void qdvRevolvedRegion::AddLoop(std::vector<Edge> loop, bool isHole, double tolerance, const Point& way)
{
    double area = 0;
    const std::size_t count = loop.size();
    for (std::size_t i = 0; i < count; ++i)
    {
        Edge& edge = loop[i];
        // y is a distance from the axis and can't be negative.
        edge.from.y = std::max(edge.from.y, 0.0);
        edge.to.y = std::max(edge.to.y, 0.0);
        // The sum of these products is twice the enclosed area, positive if the outline runs
        // counterclockwise. Only its sign is used.
        area += Cross(edge.from, edge.to);
        if (edge.radius > 0)
        {
            const Point from = edge.from - edge.center;
            const Point to = edge.to - edge.center;
            // The angle has a sign, so a clockwise arc takes area away. The term is twice the area
            // between arc and chord: a quarter turn with radius 2 gives 4 * (1.571 - 1) = 2.28.
            const double angle = std::atan2(Cross(from, to), Dot(from, to));
            area += edge.radius * edge.radius * (angle - std::sin(angle));
        }
    }
    // Bridges gaps between neighbouring edges with straight ones. The loop stops at the old count
    // because the bridges are appended behind it.
    for (std::size_t i = 0; i < count; ++i)
        if (const Point next = loop[(i + 1) % count].from; loop[i].to != next)
        {
            area += Cross(loop[i].to, next);
            loop.push_back({.from = loop[i].to, .to = next, .center = {}});
        }

    // The shortcut with two crossings holds only for a single outline. Bridges stand at the end
    // and not in their place, which would upset the count of turns, so a loop that needed some
    // doesn't qualify either.
    const bool isOnly = m_edges.empty() && !isHole && loop.size() == count;
    m_isSimple = isOnly ? Simplicity{IsPassedTwice<&Point::x>(loop), IsPassedTwice<&Point::y>(loop)} : Simplicity();
    // Outlines shall run counterclockwise and holes clockwise. Then the region lies to the left of
    // each edge, which the normals and the counting in `Find` depend on.
    const bool isReversed = (area < 0) != isHole;
    for (Edge& edge : loop)
    {
        if (isReversed)
            std::swap(edge.from, edge.to);
        // Points to the right of the edge, away from the region: from (0, 0) to (2, 0) it is (0,
        // -1). It is computed after the swap because the direction decides the sign. Arcs get
        // theirs from the centre in `GetNormal`.
        if (edge.radius == 0)
            edge.fromNormal = edge.toNormal = Normalized(Point{edge.to.y - edge.from.y, edge.from.x - edge.to.x});
        // The start points suffice, since in a closed loop each end is the start of another edge.
        Extend(m_lengths, edge.from.x);
        Extend(m_radii, edge.from.y);
    }
    // Grows with the limits of all loops added so far. With lengths from -200 to 50 and radii up
    // to 80 it is 0.0002.
    m_tolerance = kSameShare * std::max({std::abs(m_lengths.first), std::abs(m_lengths.last), m_radii.last});
    if (tolerance > 0)
        RoundCorners(loop, tolerance, way);
    m_edges.insert(m_edges.end(), loop.begin(), loop.end());
}

/// Gives neighbouring sides a common normal at their corner where they imitate a curve. A side that is over three times
/// as long as its neighbour is a real straight line and keeps its own normal, and so does one along the way.
void qdvRevolvedRegion::RoundCorners(std::vector<Edge>& loop, double tolerance, const Point& way)
{
    constexpr double kStraight = 3;
    constexpr double kParallel = 1e-3; // the sine
    const auto getLength = [&](const Edge& side)
    {
        // An infinite length lets a side along the way win every comparison of lengths. The normal
        // is perpendicular to the side, so a product near zero means that the side runs along the
        // way. Its share is measured against the length of `way`, which needn't be 1.
        const bool isAlongWay = std::abs(Dot(side.fromNormal, way)) < kParallel * Length(way);
        return isAlongWay ? std::numeric_limits<double>::infinity() : Length(side.to - side.from);
    };
    // The loop changes normals that the next step would read again, so comparisons use this
    // unchanged copy.
    const std::vector<Edge> sides = loop;
    for (std::size_t i = 0; i < sides.size(); ++i)
    {
        const std::size_t next = (i + 1) % sides.size();
        const Point& normal = sides[i].fromNormal;
        const Point& nextNormal = sides[next].fromNormal;
        const double length = getLength(sides[i]);
        const double nextLength = getLength(sides[next]);
        const double shortest = std::min(length, nextLength);
        // Turns of 90 degrees or more stay sharp. A chord of length L across a small turn stands
        // off its arc by about L / 8 times the sine, hence the 8. With a tolerance of 0.01, a side
        // of length 2 and a turn of 2 degrees give 0.07, which is within 0.08.
        if (Dot(normal, nextNormal) <= 0 || shortest * std::abs(Cross(normal, nextNormal)) > 8 * tolerance)
            continue;
        loop[i].toNormal = loop[next].fromNormal = length > kStraight * nextLength   ? normal
                                                   : nextLength > kStraight * length ? nextNormal
                                                                                     : Normalized(normal + nextNormal);
    }
}

qdvRevolvedRegion::Point qdvRevolvedRegion::GetNormal(const End& end) const
{
    const Edge& edge = m_edges[end.edge];
    if (edge.radius > 0)
    {
        const Point outwards = end.point - edge.center;
        // An edge that runs counterclockwise about its centre has the region on the centre's side,
        // so its normal points away from the centre. On a clockwise edge the region lies outside
        // the circle, and the normal points to the centre.
        const bool isRound = Cross(edge.from - edge.center, edge.to - edge.center) > 0;
        return Normalized(isRound ? outwards : -outwards);
    }
    if (edge.fromNormal == edge.toNormal)
        return edge.fromNormal;
    const Point way = edge.to - edge.from;
    // Blends the two normals by the position on the edge: a quarter of the way along, three parts
    // of the first and one of the second. Rounding can put the point slightly past an end, which
    // the clamp corrects.
    const double share = std::clamp(Dot(end.point - edge.from, way) / Dot(way, way), 0.0, 1.0);
    return Normalized(edge.fromNormal * (1 - share) + edge.toNormal * share);
}

/// The point where a line crosses an edge.
template <double Point::*Fixed, double Point::*Free>
double qdvRevolvedRegion::GetPlaceAt(const Edge& edge, double place)
{
    if (edge.radius > 0)
    {
        const double beside = place - edge.center.*Fixed;
        const double reach = std::sqrt(std::max(edge.radius * edge.radius - beside * beside, 0.0));
        // The line meets the full circle twice, and the middle of the edge's ends tells which half
        // is meant. For an arc from (5, 0) to (0, 5) about the origin, x = 3 gives 4 and not -4.
        // The clamp below keeps rounding from leaving the edge.
        const bool isAbove = edge.from.*Free + edge.to.*Free >= 2 * edge.center.*Free;
        const Range<double> ends = MakeRange(edge.from.*Free, edge.to.*Free);
        return std::clamp(edge.center.*Free + (isAbove ? reach : -reach), ends.first, ends.last);
    }
    // The edge must differ in the fixed coordinate, or this divides by zero. Callers make sure by
    // asking only for edges whose ends lie on different sides of the line.
    const double share = (place - edge.from.*Fixed) / (edge.to.*Fixed - edge.from.*Fixed);
    return edge.from.*Free + share * (edge.to.*Free - edge.from.*Free);
}

template <double Point::*Fixed, double Point::*Free>
void qdvRevolvedRegion::SetEnd(End& end, std::size_t edge, double line, double place)
{
    end.edge = edge;
    end.point.*Fixed = line;
    end.point.*Free = end.place = place;
}

/// The same as `Find` for a line that crosses two edges.
template <double Point::*Fixed, double Point::*Free>
void qdvRevolvedRegion::FindBetweenTwoEdges(double line, std::vector<Interval>& intervals) const
{
    // The comparison counts an edge's lower end and not its upper one, exactly as in `Find`, so a
    // corner isn't crossed twice.
    const auto isCrossed = [&](std::size_t edge)
    { return (m_edges[edge].from.*Fixed <= line) != (m_edges[edge].to.*Fixed <= line); };
    intervals.resize(1);
    auto& [low, high] = intervals.front();
    // The vector still holds the result of the caller's last search, whose edges are tried first.
    // Whatever they refer to, the checks suffice: exactly two edges are crossed, so any two
    // different ones that pass are the right ones.
    std::size_t first = std::min(low.edge, high.edge); // mostly the same two as on the last line
    std::size_t last = std::max(low.edge, high.edge);
    if (first == last || last >= m_edges.size() || !isCrossed(first) || !isCrossed(last))
    {
        const auto findNext = [&](std::size_t edge)
        {
            while (edge < m_edges.size() && !isCrossed(edge))
                ++edge;
            return edge;
        };
        first = findNext(0);
        last = findNext(first + 1);
        if (last >= m_edges.size())
            return intervals.clear();
    }
    const double firstPlace = GetPlaceAt<Fixed, Free>(m_edges[first], line);
    const double lastPlace = GetPlaceAt<Fixed, Free>(m_edges[last], line);
    // The order of edges says nothing about the order of places, so the smaller place becomes the
    // low end.
    const bool isReversed = firstPlace > lastPlace;
    SetEnd<Fixed, Free>(isReversed ? high : low, first, line, firstPlace);
    SetEnd<Fixed, Free>(isReversed ? low : high, last, line, lastPlace);
}

/// Intersects the region with the line where the coordinate `Fixed` has the value `place`, and counts at each crossing
/// how many outlines it enters or leaves.
///
/// An edge includes its lower end, but not its upper one. So a line through a corner crosses one of the two edges if
/// they continue in the same direction, and both or none if they turn back.
template <double Point::*Fixed, double Point::*Free>
void qdvRevolvedRegion::Find(double place, const Range<double>& limits, std::vector<Interval>& intervals) const
{
    // Written as a negation so that a place that isn't a number also yields no intervals.
    if (!(place >= limits.first - m_tolerance && place <= limits.last + m_tolerance))
        return intervals.clear();
    // At the upper limit itself no edge would count as crossed, because an edge leaves out its
    // upper end. So with limits 0 to 100 and a tolerance of 0.0001, a search at 100 looks at
    // 99.9999. In a region thinner than twice the tolerance, the search goes to its middle.
    const double margin = std::min(m_tolerance, (limits.last - limits.first) / 2);
    place = std::max(limits.first + margin, std::min(place, limits.last - margin));

    constexpr bool isAcrossAxis = Fixed == &Point::x;
    if (isAcrossAxis ? m_isSimple.alongRadius : m_isSimple.alongAxis)
        return FindBetweenTwoEdges<Fixed, Free>(place, intervals);
    intervals.clear();
    // Keeps its memory between calls, and each thread has its own, so several threads can search
    // the same region.
    thread_local std::vector<End> crossings;
    crossings.clear();
    for (std::size_t edge = 0; edge < m_edges.size(); ++edge)
        if ((m_edges[edge].from.*Fixed <= place) != (m_edges[edge].to.*Fixed <= place))
            SetEnd<Fixed, Free>(crossings.emplace_back(), edge, place, GetPlaceAt<Fixed, Free>(m_edges[edge], place));
    std::ranges::sort(crossings, {}, &End::place);

    // Crossings at 1, 3, 4 and 6 that count +1, +1, -1 and -1 give one interval from 1 to 6, so
    // overlapping outlines merge.
    int depth = 0; // in how many outlines
    for (const End& crossing : crossings)
    {
        const Edge& edge = m_edges[crossing.edge];
        const bool isUpwards = edge.from.*Fixed < edge.to.*Fixed;
        // With the region to the left of each edge, a line going up in y enters it where the edge
        // runs towards larger x. A line going along x enters where the edge runs towards smaller
        // y, hence the comparison with `isAcrossAxis`.
        const int before = std::exchange(depth, depth + (isUpwards == isAcrossAxis ? 1 : -1));
        if (before <= 0 && depth > 0)
        {
            // After a gap within the tolerance no new interval starts, and the next exit moves the
            // high end of the last one.
            if (intervals.empty() || crossing.place - intervals.back().high.place > m_tolerance)
                intervals.emplace_back().low = crossing;
        }
        else if (before > 0 && depth <= 0)
        {
            intervals.back().high = crossing;
        }
    }
}

std::vector<Range<double>> qdvRevolvedRegion::FindRings(double width) const
{
    // `Find` may move a radius by up to twice the tolerance, from just outside a limit to just
    // inside it. The margin covers that, so a nail's intervals stay within its ring's range.
    const double margin = 2 * m_tolerance;
    const auto findRing = [&](double radius) { return static_cast<std::size_t>(std::max(radius, 0.0) / width); };
    std::vector<Range<double>> rings(findRing(m_radii.last + margin) + 1, {3e38, -3e38});
    for (const Edge& edge : m_edges)
    {
        const auto& [low, high] =
            edge.from.y < edge.to.y ? std::pair(edge.from, edge.to) : std::pair(edge.to, edge.from);
        // Arcs and edges of nearly constant radius count with their full length in every ring they
        // touch. Others count only with the part inside the ring: the edge from (0, 0) to (10, 5)
        // has the slope 2 and, with a width of 1, adds 4 to 6 to ring 2. The check also keeps the
        // slope from a division by almost zero.
        const bool isWhole = edge.radius > 0 || high.y - low.y <= margin;
        const auto getPlace = [&, slope = isWhole ? 0 : (high.x - low.x) / (high.y - low.y)](double radius)
        { return low.x + slope * (std::clamp(radius, low.y, high.y) - low.y); };
        const std::size_t last = findRing(high.y + margin);
        for (std::size_t ring = findRing(low.y - margin); ring <= last; ++ring)
        {
            const double inner = static_cast<double>(ring) * width;
            for (const double place :
                {isWhole ? low.x : getPlace(inner - margin), isWhole ? high.x : getPlace(inner + width + margin)})
                rings[ring] = {std::min(rings[ring].first, place - margin), std::max(rings[ring].last, place + margin)};
        }
    }
    return rings;
}

void qdvRevolvedRegion::FindRadii(double place, std::vector<Interval>& intervals) const
{
    Find<&Point::x, &Point::y>(place, m_lengths, intervals);
}

void qdvRevolvedRegion::FindLengths(double radius, std::vector<Interval>& intervals) const
{
    Find<&Point::y, &Point::x>(radius, m_radii, intervals);
}
} // namespace Verifier::SI
