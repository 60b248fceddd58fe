#include "qdVerifierCore/src/triangulation/fields/FieldCell.h"

#include "qdVerifierCore/src/triangulation/PlaneSum.h"
#include "qdVerifierCore/src/triangulation/moves/SweptSection.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <ranges>
#include <tuple>
#include <vector>

namespace Verifier
{
namespace
{
using Place = FieldCorner::Place;
using Point = FieldBorders::Point;

Point ToHeight(const Point& point, float height)
{
    return {point.x, point.y, height};
}
constexpr Point kDown{0, 0, -1};
} // namespace

FieldCorner MakeTop(const FieldBorders& borders, GridPoint nail)
{
    return {.position = borders.GetTop(nail), .nail = nail, .place = Place::Top, .isOnTop = true};
}

FieldCorner MakeBase(const FieldBorders& borders, GridPoint nail, const Point& normal)
{
    return {borders.GetBase(nail), nail, Place::Base, normal};
}

void AddFan(std::span<const FieldCorner> corners, const FieldTriangleHandler& handle)
{
    const FieldCorner& first = corners.front();
    for (std::size_t i = 2; i < corners.size(); ++i)
        handle({first, corners[i - 1], corners[i]});
}

void AddSide(const FieldBorders& borders, GridPoint from, GridPoint to, std::span<const Point> border,
    const FieldTriangleHandler& handle)
{
    const Point way = Normalized(borders.GetBase(to) - borders.GetBase(from));
    const Point normal{way.y, -way.x, 0};
    std::vector<FieldCorner> corners;
    const auto addNail = [&](GridPoint nail, bool isTop)
    {
        if (borders.GetHeight(nail) <= 0)
            return;
        corners.push_back(isTop ? MakeTop(borders, nail) : MakeBase(borders, nail, normal));
        corners.back().normal = normal;
        corners.back().isOnTop = false;
    };
    addNail(from, false);
    addNail(to, false);
    addNail(to, true);
    for (const Point& point : border)
        corners.push_back({point, to, Place::Between, normal});
    addNail(from, true);
    if (borders.GetHeight(from) > 0 && borders.GetHeight(to) > borders.GetHeight(from))
        std::ranges::rotate(corners, corners.begin() + 1); // the higher one sees all others from its base
    if (!corners.empty())
        AddFan(corners, handle);
}

FieldCell::FieldCell(
    const FieldBorders& borders, GridPoint first, const std::array<std::optional<FieldBorders::Line>, 4>& lines)
    : m_borders(borders),
      m_nails{first, first + GridPoint{1, 0}, first + GridPoint{1, 1}, first + GridPoint{0, 1}},
      m_lines(lines)
{
    for (int i = 0; i < 4; ++i)
        m_heights[i] = borders.GetHeight(m_nails[i]);
    JoinLines();
    if (m_center)
        FindCenters();
}

/// Finds out which lines belong to one border. If there are two, they do, unless the border has a corner between them.
/// Four are joined in pairs if two borders pass side by side: a hollow one and one that isn't, or both sides of
/// something thin along a diagonal. Otherwise all lines lead to one point, the centre.
void FieldCell::JoinLines()
{
    std::vector<int> edges;
    for (int i = 0; i < 4; ++i)
        if (HasBorder(i))
            edges.push_back(i);
    const auto join = [this](int a, int b)
    {
        m_others[a] = b;
        m_others[b] = a;
    };
    if (edges.empty())
        return;
    if (edges.size() == 1)
        return join(edges[0], edges[0]); // the border ends in the cell
    if (edges.size() == 2)
    {
        FieldBorders::Line& from = *m_lines[edges[0]];
        FieldBorders::Line& to = *m_lines[edges[1]];
        FieldBorders::Line& edge = from.IsWall() ? to : from;
        const auto fallsAhead = [this](int i) { return m_borders.IsUpper(m_nails[i], m_nails[GetNext(i)]); };
        if (!edge.IsWall() && fallsAhead(edges[0]) == fallsAhead(edges[1])) // one normal leads across it the other way
            edge.normal *= -1.0f;
        if (!FindCorner(from, to))
            return join(edges[0], edges[1]);
    }
    if (edges.size() == 4)
    {
        const auto joinPairs = [&](bool areFirstJoined)
        {
            join(0, areFirstJoined ? 1 : 3);
            join(2, areFirstJoined ? 3 : 1);
        };
        const auto isHollow = [this](int edge)
        { return Dot(m_lines[edge]->top.normal - m_lines[edge]->foot.normal, m_lines[edge]->normal) > 0; };
        const bool hasBase = std::ranges::min(m_heights) == 0; // some nail has no material
        for (const int i : {0, 1})
            if (const int last = GetLast(i); !hasBase && isHollow(i) == isHollow(i + 1) &&
                                             isHollow(i + 2) == isHollow(last) && isHollow(i) != isHollow(last))
                return joinPairs(i == 0);
        const bool isThin = !hasBase && m_borders.IsSaddle(m_nails[0]);
        const Point apart = m_lines[0]->normal - m_lines[2]->normal;
        const float likeness = Dot(apart, m_lines[1]->normal - m_lines[3]->normal);
        const bool canJoinFirst = isThin ? likeness > 0 : !m_borders.IsBetween(m_nails[0], m_nails[2]);
        const bool canJoinSecond = isThin ? likeness < 0 : !m_borders.IsBetween(m_nails[1], m_nails[3]);
        if (canJoinFirst || canJoinSecond)
        {
            const bool isFirstLow = std::min(m_heights[0], m_heights[2]) <= std::max(m_heights[1], m_heights[3]);
            return joinPairs(canJoinFirst == canJoinSecond ? isFirstLow : canJoinFirst);
        }
    }
    const Point low = m_borders.GetBase(m_nails[0]);
    const Point high = m_borders.GetBase(m_nails[2]);
    const Point margin = (high - low) * 0.1f;
    Dual::PlaneSum planes;
    for (const int edge : edges)
        planes.Add(ToHeight(m_lines[edge]->top.position, low.z), m_lines[edge]->normal);
    const Point center = planes.FindMeetingPoint({low - margin, high + margin});
    m_center = Minimum(Maximum(center, low + margin * 0.2f), high - margin * 0.2f);
}

/// Whether the border between two lines turns in a corner, not in an arc: tools leave round corners, and large ones are
/// to be seen. A corner just beside one of the lines moves onto it, which then gets the normal of the other one.
bool FieldCell::FindCorner(FieldBorders::Line& from, FieldBorders::Line& to) const
{
    constexpr float kRound = 0.7f;           // cosine: a border that turns more surely has a corner
    constexpr float kLeastTurn = 0.25f;      // of the normal; a border that turns less is straight
    constexpr float kNear = 1.5f;            // times the lowest wall: corners that are nearer to a line lie on it
    constexpr float kSmallestRadius = 17.5f; // times the lowest wall: smaller arcs are shown as corners
    if (from.normal == Point() || to.normal == Point())
        return false;
    if (Dot(from.normal, to.normal) < kRound)
        return true;
    const Point way = to.top.position - from.top.position;
    const Point change = to.normal - from.normal;
    const float turn = Length(change);
    if (turn < kLeastTurn || Dot(change, way) < 0)
        return false;
    const float afterFrom = std::abs(Dot(way, to.normal)) / turn;
    const float beforeTo = std::abs(Dot(way, from.normal)) / turn;
    const float nearest = std::min(afterFrom, beforeTo) / m_borders.GetLowestWall();
    if (nearest >= kNear)
        return m_borders.IsSharp(from.normal, to.normal) && 2 * nearest < kSmallestRadius * turn;
    (beforeTo < afterFrom ? to : from).normal = beforeTo < afterFrom ? from.normal : to.normal;
    return false;
}

/// Where a border crosses an edge, in the surface of the nail at one of its corners.
const FieldBorders::Line::End& FieldCell::GetEnd(int edge, int corner) const
{
    const int other = corner == edge ? GetNext(edge) : edge;
    return m_borders.IsUpper(m_nails[corner], m_nails[other]) ? m_lines[edge]->top : m_lines[edge]->foot;
}

/// Finds how high the surface of each corner is at the centre. It is the same on both sides of an edge, not of a wall.
/// A single high wall would end there, so the steepest other border divides the surface, too. If two opposite corners
/// are lower than the others, the higher one of them rises there, or four walls would share one upright line.
void FieldCell::FindCenters()
{
    constexpr float kHigh = 10; // times the lowest wall
    std::array<bool, 4> divides{};
    for (int i = 0; i < 4; ++i)
        divides[i] = m_lines[i] && m_lines[i]->IsWall();
    const auto wall = std::ranges::find(divides, true) - divides.begin();
    const auto getFall = [&](int edge)
    { return HasBorder(edge) && edge != wall ? std::abs(m_heights[edge] - m_heights[GetNext(edge)]) : -1; };
    const auto isHigh = [&](const FieldBorders::Line& line)
    { return line.top.position.z - line.foot.position.z > kHigh * m_borders.GetLowestWall(); };
    if (std::ranges::count(divides, true) == 1 && isHigh(*m_lines[wall]))
        divides[std::ranges::max({0, 1, 2, 3}, {}, getFall)] = true;
    for (int i = 0; i < 4; ++i)
        m_centers[i] = FindCenter(i, divides);
    for (int i = 0; i < 2; ++i)
    {
        auto& a = m_centers[i].z;
        auto& b = m_centers[i + 2].z;
        const float least = std::min(m_centers[i + 1].z, m_centers[(i + 3) % 4].z);
        if (std::max(a, b) < least)
            (a < b ? b : a) = least;
    }
}

/// Returns the centre in the surface of one corner. `divides` tells which edges of the cell a wall crosses; all corners
/// between two walls share one height. It is that of the surface which changes least from its border to the centre.
FieldCell::Point FieldCell::FindCenter(int corner, const std::array<bool, 4>& divides) const
{
    if (!IsFilled(corner))
        return *m_center;
    std::array<bool, 4> isPart{};
    isPart[corner] = true;
    for (int i = corner; !divides[i] && !isPart[GetNext(i)]; i = GetNext(i))
        isPart[GetNext(i)] = true;
    for (int i = GetLast(corner); !divides[i] && !isPart[i]; i = GetLast(i))
        isPart[i] = true;
    float height = 0;
    float leastChange = std::numeric_limits<float>::infinity();
    for (int i = 0; i < 4; ++i)
        for (const int edge : {GetLast(i), i})
            if (isPart[i] && HasBorder(edge))
            {
                const FieldBorders::Line::End& end = GetEnd(edge, i);
                const float center = m_borders.GoOn(end, *m_center);
                const float ofWall = m_lines[edge]->IsWall() ? m_borders.GetLowestWall() : 0;
                const float change = std::abs(center - end.position.z) + ofWall;
                if (change < leastChange)
                    std::tie(leastChange, height) = std::pair(change, center);
            }
    return ToHeight(*m_center, height);
}

/// Calls `use` with the outline of each part into which borders divide the cell.
template <class IsCrossed, class Use>
void FieldCell::ForEachPart(const IsCrossed& isCrossed, const Use& use) const
{
    std::array<bool, 4> isDone{};
    for (int first = 0; first < 4; ++first)
    {
        if (isDone[first] || !isCrossed(first))
            continue;
        std::vector<Stop> stops;
        stops.reserve(kMostCorners);
        int edge = first;
        do
        {
            isDone[edge] = true;
            int corner = GetNext(edge);
            stops.push_back({corner, edge});
            for (; !isCrossed(corner); corner = GetNext(corner))
                stops.push_back({corner, kNone});
            stops.push_back({corner, kNone});
            stops.push_back({corner, corner});
            edge = m_center ? first : m_others[corner];
        } while (!isDone[edge]);
        if (IsFilled(stops.front().corner))
            use(stops);
    }
}

/// Divides a part whose surface may be curved into triangles. It cuts off one corner after the other, always the one
/// between whose neighbours a straight line leaves the surface least.
void FieldCell::AddRound(std::vector<FieldCorner>& corners, const FieldTriangleHandler& handle) const
{
    const Point low = m_borders.GetBase(m_nails[0]);
    const Point high = m_borders.GetBase(m_nails[2]);
    std::array<Point, 4> normals; // at the four nails, as soon as one is needed
    const auto getNormal = [&](const FieldCorner& corner)
    {
        if (corner.normal != Point())
            return corner.normal;
        Point& normal = normals[std::ranges::find(m_nails, corner.nail) - m_nails.begin()];
        return normal != Point() ? normal : normal = m_borders.GetNormal(corner.nail);
    };
    const auto getTurn = [&](std::size_t first)
    {
        const FieldCorner& a = corners[first];
        const FieldCorner& b = corners[(first + 2) % corners.size()];
        for (const int axis : {0, 1})
            if (const float line = a.position[axis];
                line == b.position[axis] && (line == low[axis] || line == high[axis]))
                return std::numeric_limits<float>::infinity(); // both lie in one side of the cell
        const Point way = b.position - a.position;
        return std::abs(Dot(way, getNormal(a))) + std::abs(Dot(way, getNormal(b)));
    };
    for (; corners.size() > 3; corners.erase(corners.begin() + 1))
    {
        const auto turns = std::views::iota(std::size_t{0}, corners.size()) |
                           std::views::transform([&](std::size_t i) { return std::pair(getTurn(i), i); });
        std::ranges::rotate(corners, corners.begin() + std::ranges::min(turns).second);
        handle({corners[0], corners[1], corners[2]});
    }
    AddFan(corners, handle);
}

void FieldCell::AddTriangles(const FieldTriangleHandler& handle) const
{
    std::vector<FieldCorner> corners;
    corners.reserve(kMostCorners);
    const auto addTop = [&](const std::vector<Stop>& stops)
    {
        const auto getNormal = [&](const Stop& stop)
        { return m_lines[stop.edge]->Light(GetEnd(stop.edge, stop.corner).normal); };
        const int first = stops.front().corner;
        corners.clear();
        if (m_center)
            corners.push_back({m_centers[first], m_nails[first], Place::Between,
                Normalized(getNormal(stops.front()) + getNormal(stops.back())), true});
        const auto add = [&](int corner, int edge, const FieldBorders::Line::Place& end)
        {
            const FieldBorders::Line& line = *m_lines[edge];
            if (corners.empty() || end.position != corners.back().position)
                corners.push_back({end.position, m_nails[corner], Place::Between, line.Light(end.normal), true, {}, {},
                    !line.isBorder || line.isRidge});
        };
        for (const auto& [corner, edge] : stops)
        {
            if (edge == kNone)
            {
                corners.push_back(MakeTop(m_borders, m_nails[corner]));
                if (m_lines[corner] && !HasBorder(corner))
                    add(corner, corner, m_lines[corner]->top);
                continue;
            }
            const FieldBorders::Line::End& end = GetEnd(edge, corner);
            add(corner, edge, corner == edge ? end.bend : end);
            add(corner, edge, corner == edge ? end : end.bend);
        }
        if (m_center)
            AddFan(corners, handle);
        else
            AddRound(corners, handle);
    };
    const auto hasBorder = [this](int edge) { return HasBorder(edge); };
    if (IsFilled(0) && std::ranges::none_of(std::views::iota(0, 4), hasBorder))
        addTop({{0, kNone}, {1, kNone}, {2, kNone}, {3, kNone}});
    ForEachPart(hasBorder, addTop);
    ForEachPart([this](int edge) { return IsFilled(edge) != IsFilled(GetNext(edge)); },
        [&](const std::vector<Stop>& stops)
        {
            corners.clear();
            if (m_center)
                corners.push_back({*m_center, m_nails[stops.front().corner], Place::Between, kDown});
            for (const auto& [corner, edge] : stops | std::views::reverse)
                corners.push_back(
                    edge == kNone ? MakeBase(m_borders, m_nails[corner], kDown)
                                  : FieldCorner{m_lines[edge]->foot.position, m_nails[corner], Place::Between, kDown});
            AddFan(corners, handle);
        });
    for (int edge = 0; edge < 4; ++edge)
        if (HasBorder(edge) && (m_center || edge < m_others[edge]))
            AddWall(edge, handle);
}

/// Returns the edge at which to ask which move has cut a wall. Where the wall reaches deeper on one edge, another tool
/// may have cut only the floor there, and just touched the wall. Then an edge with a higher foot tells it.
int FieldCell::FindSource(int wall) const
{
    int source = wall;
    const FieldBorders::Line& known = *m_lines[wall];
    for (int edge = 0; edge < 4; ++edge)
        if (const auto& line = m_lines[edge];
            HasBorder(edge) && line->IsWall() &&
            std::abs(line->top.position.z - known.top.position.z) < m_borders.GetLowestWall() &&
            !m_borders.IsSharp(line->normal, known.normal) &&
            line->foot.position.z - m_lines[source]->foot.position.z > m_borders.GetLowestWall() &&
            2 * line->foot.position.z < known.top.position.z + known.foot.position.z)
            source = edge;
    return source;
}

/// Adds a wall, from an edge to where its border leads. Surfaces that end in it at the centre need vertices there.
void FieldCell::AddWall(int edge, const FieldTriangleHandler& handle) const
{
    const int next = GetNext(edge);
    const int other = m_center ? edge : m_others[edge];
    const int source = FindSource(edge);
    const int sourceFoot = source + GetNext(source) - GetUpper(source);
    std::vector<FieldCorner> corners;
    corners.reserve(kMostCorners);
    const auto add = [&](const Point& point, int end)
    {
        const FieldBorders::Line& line = *m_lines[end];
        const Point normal = line.Light(line.normal);
        const bool isKnown = normal != Point();
        corners.push_back(
            {point, m_nails[GetUpper(edge)], Place::Between, isKnown ? normal : m_lines[edge + other - end]->normal,
                false, m_nails[sourceFoot], m_lines[source]->moveWord, line.isRidge});
    };
    add(GetEnd(edge, next).position, edge);
    add(m_center ? m_centers[next] : GetEnd(other, other).position, other);
    const Point farEnd = m_center ? m_centers[edge] : GetEnd(other, GetNext(other)).position;
    if (m_center)
    {
        std::array<Point, 4> ends = m_centers;
        const float from = corners.back().position.z;
        std::ranges::sort(ends, {}, [&](const Point& end) { return std::abs(end.z - from); });
        for (const Point& end : ends)
            if ((end.z - from) * (end.z - farEnd.z) < 0)
                add(end, other);
    }
    add(farEnd, other);
    add(GetEnd(edge, edge).position, edge);
    AddFan(corners, handle);
}

void FieldCell::AddSide(int edge, const FieldTriangleHandler& handle) const
{
    const int next = GetNext(edge);
    std::vector<Point> border;
    if (m_lines[edge])
    {
        const auto& from = GetEnd(edge, edge);
        const auto& to = GetEnd(edge, next);
        border = {to.bend.position, to.position, from.position, from.bend.position};
    }
    Verifier::AddSide(m_borders, m_nails[edge], m_nails[next], border, handle);
}
} // namespace Verifier
