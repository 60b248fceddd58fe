/*
 * Turns a square of four neighbouring nails, whose edges may be crossed by border lines, into
 * triangles for its top, its base and the walls between its parts. The constructor settles the
 * shape in a fixed order: which lines count as borders, which of them are joined or whether they
 * meet at a centre, and how high each corner's surface lies there. AddTriangles then reads that
 * state, walks around each part between borders, collects the outline as corners and passes it on
 * as a fan. Edge i starts at corner i and runs counter-clockwise to the next corner, and the index
 * arithmetic rests on this shared numbering.
 */
#include "qdVerifierCore/src/triangulation/FieldCell.h"

#include "qdVerifierCore/src/triangulation/PlaneSum.h"

#include <algorithm>
#include <cmath>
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

// There must be at least one corner, as the first is read before the loop; one or two give no
// triangle. Five corners give (0,1,2), (0,2,3) and (0,3,4), so the first has to see all others or
// the triangles overlap. Triangles with two equal places are dropped, and callers rely on it:
// their outlines may hold a bend that coincides with its border, or the centre twice.
void AddFan(std::span<const FieldCorner> corners, const FieldTriangleHandler& handle)
{
    const FieldCorner& first = corners.front();
    for (std::size_t i = 2; i < corners.size(); ++i)
        if (const auto& a = corners[i - 1], &b = corners[i];
            a.position != b.position && a.position != first.position && b.position != first.position)
            handle({first, a, b});
}

// The outline goes from one base to the other, up to the top there, and back along the border to
// the first top. So the border has to be given in the direction from the second nail to the first.
void AddSide(const FieldBorders& borders, GridPoint from, GridPoint to, std::span<const Point> border,
    const FieldTriangleHandler& handle)
{
    const Point way = Normalized(borders.GetBase(to) - borders.GetBase(from));
    // A quarter turn clockwise from the way: (1, 0) gives (0, -1), which points out of a cell
    // whose edges are followed counter-clockwise.
    const Point normal{way.y, -way.x, 0};
    std::vector<FieldCorner> corners;
    const auto addNail = [&](GridPoint nail, bool isTop)
    {
        // An empty nail adds neither base nor top; the places of the border then close the outline
        // on that side.
        if (borders.GetHeight(nail) <= 0)
            return;
        corners.push_back(isTop ? MakeTop(borders, nail) : MakeBase(borders, nail, normal));
        // MakeTop marks its corner as part of the top surface. Here the same place belongs to the
        // side, so it gets the side's normal and loses the mark.
        corners.back().normal = normal;
        corners.back().isOnTop = false;
    };
    addNail(from, false);
    addNail(to, false);
    addNail(to, true);
    for (const Point& place : border)
        corners.push_back({place, to, Place::Between, normal});
    addNail(from, true);
    // With 2 at the first nail and 5 at the second, the fan starts at the second base. If the
    // first nail is empty, that base is in front already and nothing may be rotated.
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
    // JoinLines reads m_hasBorder, which FindBorders fills. It leaves links in m_others or a
    // centre, and FindCenters needs that centre.
    FindBorders();
    JoinLines();
    if (m_center)
        FindCenters();
}

/// A surface between a wall and an edge beside it may be thinner than the nails' distance. Where nails lie in it, it
/// goes on up to a line between them and others, which only divides a part. So does a bend beside borders.
void FieldCell::FindBorders()
{
    // If no line is marked as a border, all lines count as borders, so that a cell crossed by
    // bends alone is still divided along them.
    const bool isSmooth = std::ranges::none_of(m_lines, [](const auto& line) { return line && line->isBorder; });
    const auto isBorder = [&](int edge) { return m_lines[edge] && (isSmooth || m_lines[edge]->isBorder); };
    std::array<int, 4> stripCounts{}; // that come to a line
    for (int edge = 0; edge < 4; ++edge)
        for (const int corner : {edge, GetNext(edge)})
        {
            if (!m_lines[edge] || GetEnd(edge, corner).moveWord == 0)
                continue;
            // The search leaves the edge on the side of the strip: backwards from its first
            // corner, forwards from its second one.
            const auto goOn = corner == edge ? &GetLast : &GetNext;
            int next = goOn(edge);
            // It stops at its own edge at the latest, so it ends without any other border too, and
            // the line read below exists in either case.
            while (next != edge && !isBorder(next))
                next = goOn(next);
            if (!m_lines[next]->IsWall())
                ++stripCounts[next];
        }
    // Exactly one strip takes the border from a line, while none or two leave it. The line itself
    // stays in m_lines, where AddTriangles still finds it and can divide a part along it.
    for (int edge = 0; edge < 4; ++edge)
        m_hasBorder[edge] = isBorder(edge) && stripCounts[edge] != 1;
}

/// Two lines belong to one border, which may have a corner. Of four, those of one form belong together, or two to a
/// border on each side of something thin that runs along the diagonal, as a groove does whatever its nails look like.
/// Between the ends of a leaning line a flank goes on to the corner between two others. All others meet.
void FieldCell::JoinLines()
{
    // The cosine of about 46 degrees: two borders whose normals differ by more make a corner. A
    // missing normal doesn't count as turned.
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
    const auto isTurned = [](const Point& a, const Point& b)
    { return a != Point() && b != Point() && Dot(a, b) < kRound; };
    if (edges.size() == 1)
        return join(edges[0], edges[0]); // it ends there
    if (edges.size() == 2 && !isTurned(m_lines[edges[0]]->normal, m_lines[edges[1]]->normal))
        return join(edges[0], edges[1]);
    const auto isWall = [this](int edge) { return m_lines[edge]->IsWall(); };
    if (edges.size() == 3 && std::ranges::count_if(edges, isWall) == 1)
    {
        std::ranges::rotate(edges, std::ranges::find_if(edges, isWall));
        if (m_lines[edges[0]]->IsLeaning())
        {
            // The links form a ring here instead of pairs: with edges 0, 1 and 3 and the wall at
            // 0, they are 0 to 3, 1 to 0 and 3 to 1. Going round from any edge to the next one
            // then leads straight back, which gives three separate parts.
            m_fork = edges[0];
            for (int i = 0; i < 3; ++i)
                m_others[edges[i]] = edges[(i + 2) % 3];
            return;
        }
    }
    if (edges.size() == 4)
    {
        const auto getForm = [&](int edge) -> float // of a ridge, a wall or a hollow edge
        {
            const FieldBorders::Line& line = *m_lines[edge];
            return isWall(edge) ? 0 : std::copysign(1.0f, Dot(line.top.normal - line.foot.normal, line.normal));
        };
        // Tries edges 0 and 1 against 2 and 3, then 1 and 2 against 3 and 0. The forms 1, 1, -1,
        // -1 fit at once; four equal forms fit neither way, and the heights have to decide.
        for (const int i : {0, 1})
            if (const int last = GetLast(i);
                getForm(i) == getForm(i + 1) && getForm(i + 2) == getForm(last) && getForm(i) != getForm(last))
            {
                join(i, i + 1);
                return join(i + 2, last);
            }
        // For heights 5, 1, 5, 1 the first diagonal is high and the mean is 3. If the count is
        // positive this is a groove, the first diagonal isn't the thin one, and nails 1 and 3 stay
        // connected.
        const auto [a, b, c, d] = m_heights;
        const bool isFirstHigh = std::min(a, c) > std::max(b, d);
        const int more = m_borders.CountMoreAbove(m_nails[0], (a + b + c + d) / 4);
        const bool isGroove =
            more > 0 && std::min({a, b, c, d}) > 0 && (isFirstHigh || std::min(b, d) > std::max(a, c));
        const bool canJoinFirst = !m_borders.IsBetween(m_nails[0], m_nails[2]);
        const bool canJoinSecond = !m_borders.IsBetween(m_nails[1], m_nails[3]);
        if (isGroove || canJoinFirst || canJoinSecond)
        {
            const bool isFirstThin = (more < 0) == isFirstHigh;
            // The diagonals decide only if exactly one of them is free of a border and there is no
            // groove; otherwise the thin one is kept together.
            const bool areFirstJoined = isGroove || canJoinFirst == canJoinSecond ? isFirstThin : canJoinFirst;
            // Joining edges 0 and 1 cuts off corner 1, and joining 2 and 3 cuts off corner 3, so
            // nails 0 and 2 share a part. The other pairing keeps 1 and 3 together.
            join(0, areFirstJoined ? 1 : 3);
            join(2, areFirstJoined ? 3 : 1);
            return;
        }
    }
    const Point low = m_borders.GetBase(m_nails[0]);
    const Point high = m_borders.GetBase(m_nails[2]);
    // In a cell from 0 to 1 the meeting point is looked for between -0.1 and 1.1, and the centre
    // is then kept between 0.02 and 0.98. On an edge of the cell it would leave triangles without
    // area.
    const Point margin = (high - low) * 0.1f;
    Dual::PlaneSum planes;
    for (const int edge : edges)
        planes.Add(ToHeight(m_lines[edge]->top.position, low.z), m_lines[edge]->normal);
    const Point center = planes.FindMeetingPoint({low - margin, high + margin});
    // A coordinate that equals a limit of the search box counts as lying outside the cell.
    const auto isFar = [&](int axis)
    { return center[axis] == low[axis] - margin[axis] || center[axis] == high[axis] + margin[axis]; };
    if (edges.size() == 2 && (isFar(0) || isFar(1)))
        return join(edges[0], edges[1]); // the corner is in another cell
    m_center = Minimum(Maximum(center, low + margin * 0.2f), high - margin * 0.2f);
}

/// Where a border crosses an edge, in the surface of the nail at that corner.
const FieldBorders::Line::End& FieldCell::GetEnd(int edge, int corner) const
{
    // The edge must have a line, and the corner must be one of its two ends. The nail that counts
    // as upper gets the top, the other one the foot.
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
        auto& a = m_centers[i].z;
        auto& b = m_centers[i + 2].z;
        // Centre heights 1, 5, 2, 6 become 1, 5, 5, 6: the parts at 1 and 2 are both below 5, so
        // the higher of them is raised to it. The second pair is left alone, as it isn't below its
        // neighbours.
        const float least = std::min(m_centers[i + 1].z, m_centers[(i + 3) % 4].z);
        if (std::max(a, b) < least)
            (a < b ? b : a) = least;
    }
}

/// Parts that meet at edges have it at one height, which the edges tell. It isn't above all that is known of the part.
FieldCell::Point FieldCell::FindCenter(int corner) const
{
    // An empty nail has no surface to carry on to the centre, so the centre is taken as it was
    // found.
    if (!IsFilled(corner))
        return *m_center;
    const auto isWall = [this](int edge) { return m_lines[edge] && m_lines[edge]->IsWall(); };
    std::array<bool, 4> isPart{};
    isPart[corner] = true;
    // Collects the corners that can be reached without crossing a wall, first forwards and then
    // backwards. With walls on edges 0 and 2, corner 1 gets corner 2 into its part and stops
    // there.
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
        for (const int edge : {GetLast(i), i})
            if (isPart[i] && m_hasBorder[edge])
            {
                // Each border beside the part gives one estimate, by carrying the nail's surface
                // from the border to the centre. Estimates at walls are summed apart from those at
                // edges.
                auto& [sum, count] = heights[isWall(edge)];
                const Point& end = GetEnd(edge, i).position;
                sum += m_borders.GoOn(m_nails[i], end, *m_center);
                highest = std::max(highest, end.z);
                ++count;
            }
    }
    // Wall estimates count only if there is none from an edge. The cap keeps a steep surface from
    // rising at the centre above every nail and border end of its part.
    const auto& [sum, count] = heights[heights[0].count == 0];
    return ToHeight(*m_center, std::min(sum / static_cast<float>(count), highest));
}

/// Goes around what lies between the borders that cross some of the edges. A stop is a corner, or where a border
/// crosses an edge beside it.
template <class IsCrossed, class Use>
void FieldCell::ForEachPart(const IsCrossed& isCrossed, const Use& use) const
{
    // With borders on edges 0 and 2 joined to each other, the first round gives the crossing of
    // edge 0, nails 1 and 2 and the crossing of edge 2, and its link leads back to 0. The second
    // round starts at edge 2 and takes nails 3 and 0. An edge joined to itself gives one part with
    // all four nails.
    std::array<bool, 4> isDone{};
    for (int first = 0; first < 4; ++first)
    {
        if (isDone[first] || !isCrossed(first))
            continue;
        std::vector<Stop> stops;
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
            // The part that doesn't touch the leaning wall gets both ends of it, which closes the
            // gap between the other two lines.
            if (m_fork != kNone && edge != m_fork && corner != m_fork)
                for (const int end : {m_fork, GetNext(m_fork)})
                    stops.push_back({end, m_fork, true});
            // At a centre each part ends after one stretch between neighbouring crossings.
            // Otherwise the walk follows the border to its other edge and goes on from there.
            edge = m_center ? first : m_others[corner];
        } while (edge != first);
        // Parts that begin at an empty nail have no surface and are left out.
        if (IsFilled(stops.front().corner))
            use(stops);
    }
}

void FieldCell::AddTriangles(const FieldTriangleHandler& handle) const
{
    std::vector<FieldCorner> corners;
    const auto start = [&](int corner, const Point& normal)
    {
        // At a centre the fan has to start there, so it goes in front: at the height of this part
        // for the top, unchanged for the base.
        corners.clear();
        if (m_center)
            corners.push_back(
                {normal.z < 0 ? *m_center : m_centers[corner], m_nails[corner], Place::Between, normal, normal.z >= 0});
    };
    ForEachPart([this](int edge) { return m_hasBorder[edge]; },
        [&](const std::vector<Stop>& stops)
        {
            std::vector<std::size_t> changes; // the corners at which another surface begins
            // The first stop adds its border place and then its bend, so index 1 exists in every
            // part.
            std::size_t bend = 1;             // it sees all others
            const auto getNormal = [&](const Stop& stop) { return GetEnd(stop.edge, stop.corner).normal; };
            start(stops.front().corner, Normalized(getNormal(stops.front()) + getNormal(stops.back())));
            const auto add = [&](int corner, const Point& place, const Point& normal, std::uint32_t moveWord = 0) {
                corners.push_back({place, m_nails[corner], Place::Between, normal, true, {}, moveWord});
            };
            for (const auto& [corner, edge, isInFlank] : stops)
            {
                if (edge == kNone)
                {
                    corners.push_back(MakeTop(m_borders, m_nails[corner]));
                    // A line that doesn't count as a border here lies within the part. Its places
                    // follow the nail in the order in which they are met: near bend, near end, and
                    // for a marked border also far end and far bend.
                    if (!m_lines[corner] || m_hasBorder[corner])
                        continue;
                    const int next = GetNext(corner);
                    const FieldBorders::Line::End& near = GetEnd(corner, corner);
                    const FieldBorders::Line::End& far = GetEnd(corner, next);
                    add(corner, near.bend.position, near.bend.normal);
                    bend = corners.size();
                    add(corner, near.position, near.normal);
                    if (!m_lines[corner]->isBorder)
                        continue;
                    changes.push_back(corners.size());
                    add(next, far.position, far.normal);
                    add(next, far.bend.position, far.bend.normal);
                    continue;
                }
                const FieldBorders::Line::End& end = GetEnd(edge, corner);
                if (isInFlank)
                {
                    add(corner, end.position, m_lines[edge]->normal);
                    continue;
                }
                const std::size_t first = corners.size();
                add(corner, end.position, end.normal, end.moveWord);
                // The bend is added twice, once with the normal of the strip and once with that of
                // the surface beyond, so that shading breaks there.
                if (end.moveWord != 0)
                    add(corner, end.bend.position, end.normal, end.moveWord);
                add(corner, end.bend.position, end.bend.normal);
                // The places were added from the border inwards. Where the walk comes from the
                // nail towards the border, they have to be in the opposite order.
                if (corner == edge)
                    std::reverse(corners.begin() + first, corners.end());
                if (end.bend.position != end.position)
                    bend = corner == edge ? first : corners.size() - 1;
                // The index of the first corner past the change: after reversal the strip starts
                // at the second of the three, otherwise the surface beyond it starts at the third.
                if (end.moveWord != 0)
                    changes.push_back(first + (corner == edge ? 1 : 2));
            }
            // Two changes enclose a stretch with a surface of its own; with any other number the
            // part stays whole.
            if (changes.size() == 2)
                return AddDivided(corners, changes[0], changes[1], handle);
            if (!m_center)
                std::ranges::rotate(corners, corners.begin() + bend);
            corners.front().moveWord = 0;
            AddFan(corners, handle);
        });
    // The base is divided between filled and empty nails instead of at borders, and followed
    // backwards so that its triangles face down. Each such edge needs a line, as its foot is read.
    // With four filled nails no edge is crossed and nothing is added.
    ForEachPart([this](int edge) { return IsFilled(edge) != IsFilled(GetNext(edge)); },
        [&](const std::vector<Stop>& stops)
        {
            start(stops.front().corner, kDown);
            for (const auto& [corner, edge, isInFlank] : stops | std::views::reverse)
                corners.push_back(
                    edge == kNone ? MakeBase(m_borders, m_nails[corner], kDown)
                                  : FieldCorner{m_lines[edge]->foot.position, m_nails[corner], Place::Between, kDown});
            AddFan(corners, handle);
        });
    // A joined pair gets its wall once, from its lower edge number, and an edge joined to itself
    // gets none. At a centre each border has its own wall up to it.
    for (int edge = 0; edge < 4; ++edge)
        if (m_hasBorder[edge] && m_fork == kNone && (m_center || edge < m_others[edge]))
            AddWall(edge, handle);
}

/// A part with another surface between two corners. Where borders meet, both reach up to there, as all is seen from it.
void FieldCell::AddDivided(std::span<const FieldCorner> corners, std::size_t first, std::size_t second,
    const FieldTriangleHandler& handle) const
{
    const auto isTop = [](const FieldCorner& corner) { return corner.place == Place::Top; };
    std::vector<FieldCorner> between(corners.begin() + first, corners.begin() + second);
    std::vector<FieldCorner> around(corners.begin(), corners.begin() + first);
    if (m_center)
    {
        // Naming the centre again where the stretch was taken out keeps the fan from bridging the
        // gap: both triangles that touch the second centre have two equal places and are dropped.
        around.push_back(corners.front());
        between.insert(between.begin(), corners.front());
    }
    around.insert(around.end(), corners.begin() + second, corners.end());
    for (std::vector<FieldCorner>* const side : {&between, &around})
    {
        FieldCorner& front = side->front();
        // The shared front corner takes its nail from the first top corner on its side. Without
        // one, the side is a strip and the front takes over its moveWord.
        const auto nail = std::ranges::find_if(*side, isTop);
        front.moveWord = nail == side->end() ? (*side)[1].moveWord : 0;
        if (nail != side->end())
            front.nail = nail->nail;
        AddFan(*side, handle);
    }
}

/// Where a border tells what has left a wall. A tool that went deeper in one place only may just have touched it there.
int FieldCell::FindSource(int wall) const
{
    // Looks for walls with nearly the same top and direction but a clearly higher foot, each
    // compared with the best so far. With feet at 1 and 3 and a lowest wall of 0.1, the one at 3
    // is taken.
    int source = wall;
    const FieldBorders::Line& known = *m_lines[wall];
    for (int edge = 0; edge < 4; ++edge)
        if (const auto& line = m_lines[edge];
            m_hasBorder[edge] && line->IsWall() &&
            std::abs(line->top.position.z - known.top.position.z) < m_borders.GetLowestWall() &&
            !m_borders.IsSharp(line->normal, known.normal) &&
            line->foot.position.z - m_lines[source]->foot.position.z > m_borders.GetLowestWall())
            source = edge;
    return source;
}

/// To the other end of the wall in this cell. Where all meet, others end between its top and its foot.
void FieldCell::AddWall(int edge, const FieldTriangleHandler& handle) const
{
    const int next = GetNext(edge);
    const int other = m_center ? edge : m_others[edge];
    const int source = FindSource(edge);
    // The sum of both corners less the upper one leaves the lower one: for edge 3 with corners 3
    // and 0 and the upper at 0, it is 3.
    const int sourceFoot = source + GetNext(source) - GetUpper(source);
    std::vector<FieldCorner> corners;
    const auto add = [&](const Point& place, int end)
    {
        // A line without a normal borrows that of the other end; the sum of both edges less this
        // one gives its number.
        const Point& normal = m_lines[end]->normal;
        const bool isKnown = normal != Point();
        corners.push_back(
            {place, m_nails[GetUpper(edge)], Place::Between, isKnown ? normal : m_lines[edge + other - end]->normal,
                false, m_nails[sourceFoot], m_lines[source]->moveWord});
    };
    // Follows one side of the border to the other edge and comes back along the other side, in the
    // same sense as the parts beside it.
    add(GetEnd(edge, next).position, edge);
    add(m_center ? m_centers[next] : GetEnd(other, other).position, other);
    const Point farEnd = m_center ? m_centers[edge] : GetEnd(other, GetNext(other)).position;
    if (m_center)
    {
        std::array<Point, 4> ends = m_centers;
        // Copied because adding corners changes what is last.
        const float from = corners.back().position.z;
        std::ranges::sort(ends, {}, [&](const Point& end) { return std::abs(end.z - from); });
        // From 5 down to 1 an end at 3 is added, while 6 and 5 itself are not. Without these
        // corners the upright line at the centre would be divided differently by the walls that
        // share it, and cracks could open.
        for (const Point& end : ends)
            if ((end.z - from) * (end.z - farEnd.z) < 0)
                add(end, other);
    }
    add(farEnd, other);
    add(GetEnd(edge, edge).position, edge);
    AddFan(corners, handle);
}

// Gives the border from the next corner back to this one, as the outline of the side needs it.
// Without a line the side goes straight from top to top.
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
