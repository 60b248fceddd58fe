/*
 * Turns one square cell of a height field into triangles for its top, its underside and the walls
 * where borders cross it. The constructor does the deciding: which lines on the four edges count
 * as borders, which two belong to one border, or at which center they meet. AddTriangles and
 * AddSide then just read that state and hand fans of corners to the handler. Corner i and edge i
 * share an index, since edge i runs from nail i to the next one, and much of the index arithmetic
 * rests on this.
 */
#include "qdVerifierCore/src/triangulation/FieldCell.h"

#include "qdVerifierCore/src/triangulation/PlaneSum.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <ranges>
#include <vector>

namespace Verifier
{
namespace
{
using Place = FieldCorner::Place;
using Point = FieldBorders::Point;

Point ToHeight(const Point& place, float height)
{
    return {place.x, place.y, height};
}
// AddTriangles tells the underside from the top by the negative z of this normal.
constexpr Point kDown{0, 0, -1};
} // namespace

// The normal keeps its default here. AddSide sets its own afterwards.
FieldCorner MakeTop(const FieldBorders& borders, GridPoint nail)
{
    return {.position = borders.GetTop(nail), .nail = nail, .place = Place::Top, .isOnTop = true};
}

FieldCorner MakeBase(const FieldBorders& borders, GridPoint nail, const Point& normal)
{
    return {borders.GetBase(nail), nail, Place::Base, normal};
}

// The first corner is part of each triangle, so it must see all others, or triangles would overlap
// or leave the outline. Five corners give three triangles: 0 1 2, 0 2 3 and 0 3 4. Fewer than
// three give none, but an empty span isn't allowed because front() is read.
void AddFan(std::span<const FieldCorner> corners, const FieldTriangleHandler& handle)
{
    const FieldCorner& first = corners.front();
    for (std::size_t i = 2; i < corners.size(); ++i)
        handle({first, corners[i - 1], corners[i]});
}

// The outline goes along the base, up at the second nail, back over the border's places and down
// at the first nail.
void AddSide(const FieldBorders& borders, GridPoint from, GridPoint to, std::span<const Point> border,
    const FieldTriangleHandler& handle)
{
    const Point way = Normalized(borders.GetBase(to) - borders.GetBase(from));
    // This is the way turned a quarter to the right: {1, 0, 0} gives {0, -1, 0}. It points outward
    // if the nails are passed counterclockwise, as the cell's edges run.
    const Point normal{way.y, -way.x, 0};
    std::vector<FieldCorner> corners;
    // A nail without height adds neither base nor top, so the outline shrinks towards the other
    // nail.
    const auto addNail = [&](GridPoint nail, bool isTop)
    {
        if (borders.GetHeight(nail) <= 0)
            return;
        corners.push_back(isTop ? MakeTop(borders, nail) : MakeBase(borders, nail, normal));
        // MakeTop marks its corner as part of the top. Here the same place belongs to the side,
        // which needs the side's normal and no such mark.
        corners.back().normal = normal;
        corners.back().isOnTop = false;
    };
    addNail(from, false);
    addNail(to, false);
    addNail(to, true);
    for (const Point& place : border)
        corners.push_back({place, to, Place::Between, normal});
    addNail(from, true);
    // For heights 2 and 10 the fan starts at the base below 10. If the first nail is empty, its
    // base was left out and the list begins with the other base already, so no turn is needed.
    if (borders.GetHeight(from) > 0 && borders.GetHeight(to) > borders.GetHeight(from))
        std::ranges::rotate(corners, corners.begin() + 1); // the higher one sees all others from its base
    if (!corners.empty())
        AddFan(corners, handle);
}

// The nails go counterclockwise around the cell, and lines[i] is what crosses the edge from nail i
// to the next.
FieldCell::FieldCell(
    const FieldBorders& borders, GridPoint first, const std::array<std::optional<FieldBorders::Line>, 4>& lines)
    : m_borders(borders),
      m_nails{first, first + GridPoint{1, 0}, first + GridPoint{1, 1}, first + GridPoint{0, 1}},
      m_lines(lines)
{
    for (int i = 0; i < 4; ++i)
        m_heights[i] = borders.GetHeight(m_nails[i]);
    // The order matters: JoinLines reads which edges have borders, and FindCenters needs the
    // center that JoinLines may have set.
    FindBorders();
    JoinLines();
    if (m_center)
        FindCenters();
    // The counters are shared by all cells, so at most 20 messages of each kind are printed in a
    // run.
    static int theCount = 0;
    static int theEmpty = 0;
    for (int i = 0; i < 4; ++i)
        if (!IsFilled(i) && !IsFilled(GetNext(i)) && m_lines[i] && theEmpty++ < 20)
                std::fprintf(stderr, "EMPTYLINE edge %d has %d%d%d%d lines %d%d%d%d heights %g %g %g %g\n", i, 
                    m_hasBorder[0], m_hasBorder[1], m_hasBorder[2], m_hasBorder[3], !!m_lines[0], !!m_lines[1], !!m_lines[2], !!m_lines[3], m_heights[0], m_heights[1], m_heights[2], m_heights[3]);
    for (int i = 0; i < 4; ++i)
        if (IsFilled(i) != IsFilled(GetNext(i)) && theCount < 20)
        {
            // The underside is cut where a filled nail stands beside an empty one, and its outline
            // jumps from such an edge to the partner. The partner must therefore point back and
            // lie between filled and empty too, unless all borders meet at the center.
            const int o = m_others[i];
            const bool bad = !m_hasBorder[i] || (!m_center && (m_others[o] != i || IsFilled(o) == IsFilled(GetNext(o))));
            if (bad)
            {
                ++theCount;
                std::fprintf(stderr, "BADCELL edge %d others %d %d %d %d has %d%d%d%d lines %d%d%d%d heights %g %g %g %g center %d\n", i, m_others[0], m_others[1], m_others[2], m_others[3],
                    m_hasBorder[0], m_hasBorder[1], m_hasBorder[2], m_hasBorder[3], !!m_lines[0], !!m_lines[1], !!m_lines[2], !!m_lines[3], m_heights[0], m_heights[1], m_heights[2], m_heights[3], !!m_center);
            }
        }
}

/// Bends beside borders only divide a part.
void FieldCell::FindBorders()
{
    // If no line is a border, the bends take that role and split the cell. Beside a border they
    // don't, and AddTriangles just adds their places to the outline of the top.
    const bool isSmooth = std::ranges::none_of(m_lines, [](const auto& line) { return line && line->isBorder; });
    std::ranges::transform(
        m_lines, m_hasBorder.begin(), [&](const auto& line) { return line && (isSmooth || line->isBorder); });
}

/// Two lines belong to one border, which may have a corner. Of four, those of one form belong together, or two to a
/// border on each side of something thin that runs along the diagonal, as a groove does whatever its nails look like.
/// All others meet.
void FieldCell::JoinLines()
{
    // For normals of length 1 this is a turn of about 46 degrees.
    constexpr float kRound = 0.7f;
    std::vector<int> edges;
    for (int i = 0; i < 4; ++i)
        if (m_hasBorder[i])
            edges.push_back(i);
    const auto join = [this](int a, int b)
    {
        m_others[a] = b;
        m_others[b] = a;
    };
    // A zero normal means that the direction isn't known, which doesn't count as a turn.
    const auto isTurned = [](const Point& a, const Point& b)
    { return a != Point() && b != Point() && Dot(a, b) < kRound; };
    // Being its own partner lets ForEachPart go once around the whole cell and come back to this
    // edge.
    if (edges.size() == 1)
        return join(edges[0], edges[0]); // it ends there
    if (edges.size() == 2 && !isTurned(m_lines[edges[0]]->normal, m_lines[edges[1]]->normal))
        return join(edges[0], edges[1]);
    if (edges.size() == 4)
    {
        // copysign gives 1 or -1 even for a product of 0, so a bend can't be taken for a wall.
        const auto getForm = [&](int edge) -> float // of a ridge, a wall or a hollow edge
        {
            const FieldBorders::Line& line = *m_lines[edge];
            return line.IsWall() ? 0 : std::copysign(1.0f, Dot(line.top.normal - line.foot.normal, line.normal));
        };
        // The first round tries edges 0 with 1 and 2 with 3, the second 1 with 2 and 3 with 0.
        // Both pairs must be alike in themselves but differ from each other, as otherwise the
        // forms don't tell which belong together.
        for (const int i : {0, 1})
            if (const int last = GetLast(i);
                getForm(i) == getForm(i + 1) && getForm(i + 2) == getForm(last) && getForm(i) != getForm(last))
            {
                join(i, i + 1);
                return join(i + 2, last);
            }
        const auto [a, b, c, d] = m_heights;
        // One diagonal is high if both its nails are above both others: 5, 2, 5, 2 passes with 5 >
        // 2, while 5, 2, 3, 4 has no high diagonal.
        const bool isFirstHigh = std::min(a, c) > std::max(b, d);
        const int more = m_borders.CountMoreAbove(m_nails[0], (a + b + c + d) / 4);
        const bool isGroove =
            more > 0 && std::min({a, b, c, d}) > 0 && (isFirstHigh || std::min(b, d) > std::max(a, c));
        const bool canJoinFirst = !m_borders.IsBetween(m_nails[0], m_nails[2]);
        const bool canJoinSecond = !m_borders.IsBetween(m_nails[1], m_nails[3]);
        if (isGroove || canJoinFirst || canJoinSecond)
        {
            // What is thin is the high diagonal if fewer are above the mean, else the low one. In
            // a groove with heights 5, 2, 5, 2 the count is positive and the first diagonal is
            // high, so the second is thin and nails 1 and 3 stay connected.
            const bool isFirstThin = (more < 0) == isFirstHigh;
            const bool areFirstJoined = isGroove || canJoinFirst == canJoinSecond ? isFirstThin : canJoinFirst;
            // Joining 0 with 1 and 2 with 3 cuts off nails 1 and 3, so that 0 and 2 share the part
            // between. The other way cuts off 0 and 2.
            join(0, areFirstJoined ? 1 : 3);
            join(2, areFirstJoined ? 3 : 1);
            return;
        }
    }
    const Point low = m_borders.GetBase(m_nails[0]);
    const Point high = m_borders.GetBase(m_nails[2]);
    const Point margin = (high - low) * 0.1f;
    Dual::PlaneSum planes;
    // The places are put at one height, so that walls of different heights don't shift the point
    // where they meet in the plane.
    for (const int edge : edges)
        planes.Add(ToHeight(m_lines[edge]->top.position, low.z), m_lines[edge]->normal);
    const Point center = planes.FindMeetingPoint({low - margin, high + margin});
    // The search box is a tenth of the cell larger on each side. A point right on its limit counts
    // as outside the cell.
    const auto isFar = [&](int axis)
    { return center[axis] == low[axis] - margin[axis] || center[axis] == high[axis] + margin[axis]; };
    if (edges.size() == 2 && (isFar(0) || isFar(1)))
        return join(edges[0], edges[1]); // the corner is in another cell
    // The center stays 2% of the cell's size away from its edges, at 0.02 to 0.98 in a cell of
    // size 1. Triangles around it would otherwise shrink to nothing.
    m_center = Minimum(Maximum(center, low + margin * 0.2f), high - margin * 0.2f);
}

/// Where a border crosses an edge, in the surface of the nail at that corner.
const FieldBorders::Line::End& FieldCell::GetEnd(int edge, int corner) const
{
    // The corner must be one of the edge's two nails: whatever isn't the edge's start is taken for
    // its end.
    const int other = corner == edge ? GetNext(edge) : edge;
    return m_borders.IsUpper(m_nails[corner], m_nails[other]) ? m_lines[edge]->top : m_lines[edge]->foot;
}

/// Of two parts that are lower than both of those between them, the higher one reaches up to the next: else four walls
/// would meet in one line.
void FieldCell::FindCenters()
{
    for (int i = 0; i < 4; ++i)
        m_centers[i] = FindCenter(i);
    for (int i = 0; i < 2; ++i)
    {
        // Heights 2, 5, 3, 6 show it: 2 and 3 are both below 5, the lower of the parts between, so
        // 3 becomes 5. The part at 2 then has walls to its neighbors, but the one at 3 no longer
        // lies below both of its own.
        auto& a = m_centers[i].z;
        auto& b = m_centers[i + 2].z;
        const float least = std::min(m_centers[i + 1].z, m_centers[(i + 3) % 4].z);
        if (std::max(a, b) < least)
            (a < b ? b : a) = least;
    }
}

/// Parts that meet at edges have it at one height, which the edges tell. It isn't above all that is known of the part.
FieldCell::Point FieldCell::FindCenter(int corner) const
{
    // An empty part has no top, so its center stays at the height of the base.
    if (!IsFilled(corner))
        return *m_center;
    const auto isWall = [this](int edge) { return m_lines[edge] && m_lines[edge]->IsWall(); };
    std::array<bool, 4> isPart{};
    isPart[corner] = true;
    // The part spreads from the corner both ways until a wall stops it. Bends don't, so the
    // surfaces on both sides of a bend get one height at the center and no gap opens there. The
    // check of isPart ends the round where there is no wall.
    for (int i = corner; !isWall(i) && !isPart[GetNext(i)]; i = GetNext(i))
        isPart[GetNext(i)] = true;
    for (int i = GetLast(corner); !isWall(i) && !isPart[i]; i = GetLast(i))
        isPart[i] = true;
    struct Mean
    {
        float sum = 0;
        int count = 0;
    };
    std::array<Mean, 2> heights; // at edges and at walls
    float highest = m_borders.GetTop(m_nails[corner]).z;
    for (int i = 0; i < 4; ++i)
    {
        if (isPart[i])
            highest = std::max(highest, m_borders.GetTop(m_nails[i]).z);
        // Both edges at the nail are looked at. A bend between two nails of the part therefore
        // counts twice, once from each side.
        for (const int edge : {GetLast(i), i})
            if (isPart[i] && m_hasBorder[edge])
            {
                auto& [sum, count] = heights[isWall(edge)];
                const Point& end = GetEnd(edge, i).position;
                sum += m_borders.GoOn(m_nails[i], end, *m_center);
                highest = std::max(highest, end.z);
                ++count;
            }
    }
    // Walls give the height only if no bend of the part does. In the mean, 10.2 and 10.4 give
    // 10.3, but if no top or end is above 10, the result is 10.
    const auto& [sum, count] = heights[heights[0].count == 0];
    return ToHeight(*m_center, std::min(sum / static_cast<float>(count), highest));
}

/// Goes around what lies between the borders that cross some of the edges. A stop is a corner, or where a border
/// crosses an edge beside it.
template <class IsCrossed, class Use>
void FieldCell::ForEachPart(const IsCrossed& isCrossed, const Use& use) const
{
    std::array<bool, 4> isDone{};
    for (int first = 0; first < 4; ++first)
    {
        if (isDone[first] || !isCrossed(first))
            continue;
        std::vector<Stop> stops;
        int edge = first;
        do
        {
            // A part between two borders is reached from more than one edge. The marks keep it
            // from being used twice.
            isDone[edge] = true;
            int corner = GetNext(edge);
            stops.push_back({corner, edge});
            for (; !isCrossed(corner); corner = GetNext(corner))
                stops.push_back({corner, kNone});
            stops.push_back({corner, kNone});
            stops.push_back({corner, corner});
            edge = m_center ? first : m_others[corner];
        } while (edge != first);
        // A border separates filled from empty, so one corner speaks for the whole part.
        if (IsFilled(stops.front().corner))
            use(stops);
    }
}

void FieldCell::AddTriangles(const FieldTriangleHandler& handle) const
{
    std::vector<FieldCorner> corners;
    // Where borders meet, the fan starts at the center. The underside takes the center at the
    // base, the top takes the one at the height of its part.
    const auto start = [&](int corner, const Point& normal)
    {
        corners.clear();
        if (m_center)
            corners.push_back(
                {normal.z < 0 ? *m_center : m_centers[corner], m_nails[corner], Place::Between, normal, normal.z >= 0});
    };
    ForEachPart([this](int edge) { return m_hasBorder[edge]; },
        [&](const std::vector<Stop>& stops)
        {
            std::size_t bend = 1; // it sees all others
            const auto getNormal = [&](const Stop& stop) { return GetEnd(stop.edge, stop.corner).normal; };
            // The first and the last stop lie on borders, so both have an edge to take a normal
            // from.
            start(stops.front().corner, Normalized(getNormal(stops.front()) + getNormal(stops.back())));
            const auto add = [&](int corner, const FieldBorders::Line::Place& place) {
                corners.push_back({place.position, m_nails[corner], Place::Between, place.normal, true});
            };
            for (const auto& [corner, edge] : stops)
            {
                if (edge == kNone)
                {
                    corners.push_back(MakeTop(m_borders, m_nails[corner]));
                    // What is left here is a bend beside borders, which has no stop of its own.
                    // Its places follow the nail in the order in which the edge is walked.
                    if (!m_lines[corner] || m_hasBorder[corner])
                        continue;
                    const FieldBorders::Line::End& end = GetEnd(corner, corner);
                    add(corner, end.bend);
                    bend = corners.size();
                    add(corner, end);
                    continue;
                }
                const FieldBorders::Line::End& end = GetEnd(edge, corner);
                const std::size_t first = corners.size();
                add(corner, end);
                add(corner, end.bend);
                // On the edge where the part begins, the way goes from the border inward: end,
                // then bend. On the edge where it stops it comes from the nail, so the bend must
                // be first. The index below points to the bend in both cases.
                if (corner == edge)
                    std::reverse(corners.begin() + first, corners.end());
                if (end.bend.position != end.position)
                    bend = corner == edge ? first : corners.size() - 1;
            }
            // With a center the first corner must stay in front.
            if (!m_center)
                std::ranges::rotate(corners, corners.begin() + bend);
            AddFan(corners, handle);
        });
    // A wall between two filled nails doesn't cut the underside, so only edges between filled and
    // empty count here.
    ForEachPart([this](int edge) { return IsFilled(edge) != IsFilled(GetNext(edge)); },
        [&](const std::vector<Stop>& stops)
        {
            start(stops.front().corner, kDown);
            // Seen from below the order turns around, hence the reverse.
            for (const auto& [corner, edge] : stops | std::views::reverse)
                corners.push_back(
                    edge == kNone ? MakeBase(m_borders, m_nails[corner], kDown)
                                  : FieldCorner{m_lines[edge]->foot.position, m_nails[corner], Place::Between, kDown});
            AddFan(corners, handle);
        });
    // A joined pair gets one wall, from its lower edge, and a border that ends in the cell gets
    // none. With a center each border has a wall of its own up to there.
    for (int edge = 0; edge < 4; ++edge)
        if (m_hasBorder[edge] && (m_center || edge < m_others[edge]))
            AddWall(edge, handle);
}

/// Where a border tells what has left a wall. A tool that went deeper in one place only may just have touched it there.
int FieldCell::FindSource(int wall) const
{
    int source = wall;
    const FieldBorders::Line& known = *m_lines[wall];
    // Another wall becomes the source if it has about the same top and direction but a higher
    // foot, still below the middle of this wall. For a wall from 0 to 10, a foot at 3 qualifies
    // and one at 6 doesn't. Comparing with the source so far lets the highest such foot win.
    for (int edge = 0; edge < 4; ++edge)
        if (const auto& line = m_lines[edge];
            m_hasBorder[edge] && line->IsWall() &&
            std::abs(line->top.position.z - known.top.position.z) < m_borders.GetLowestWall() &&
            !m_borders.IsSharp(line->normal, known.normal) &&
            line->foot.position.z - m_lines[source]->foot.position.z > m_borders.GetLowestWall() &&
            2 * line->foot.position.z < known.top.position.z + known.foot.position.z)
            source = edge;
    return source;
}

/// To the other end of the wall in this cell. Where all meet, others end between its top and its foot.
void FieldCell::AddWall(int edge, const FieldTriangleHandler& handle) const
{
    const int next = GetNext(edge);
    const int other = m_center ? edge : m_others[edge];
    const int source = FindSource(edge);
    // The sum of both nails less the upper one is the lower one, also on edge 3, whose nails are 3
    // and 0.
    const int sourceFoot = source + GetNext(source) - GetUpper(source);
    std::vector<FieldCorner> corners;
    const auto add = [&](const Point& place, int end)
    {
        const Point& normal = m_lines[end]->normal;
        const bool isKnown = normal != Point();
        // Where the normal at this end isn't known, the one from the other end serves: for edges 1
        // and 3 and end 1, 1 + 3 - 1 is 3.
        corners.push_back(
            {place, m_nails[GetUpper(edge)], Place::Between, isKnown ? normal : m_lines[edge + other - end]->normal,
                false, m_nails[sourceFoot], m_lines[source]->moveWord});
    };
    // The outline follows one part from this edge to the other end, then comes back along the part
    // on the other side.
    add(GetEnd(edge, next).position, edge);
    add(m_center ? m_centers[next] : GetEnd(other, other).position, other);
    const Point farEnd = m_center ? m_centers[edge] : GetEnd(other, GetNext(other)).position;
    if (m_center)
    {
        std::array<Point, 4> ends = m_centers;
        const float from = corners.back().position.z;
        // The centers lie on one upright line. Those strictly between the wall's two heights
        // become corners, nearest first, so that walls meeting there share their points. From 8 to
        // 2, centers at 5 and 3 are added in this order, while 8 and 2 themselves aren't repeated.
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
        // The free AddSide comes to these places from the top of the second nail, so they run
        // backwards along the edge.
        border = {to.bend.position, to.position, from.position, from.bend.position};
    }
    Verifier::AddSide(m_borders, m_nails[edge], m_nails[next], border, handle);
}
} // namespace Verifier
