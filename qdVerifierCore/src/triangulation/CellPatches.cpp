/*
 * Turns the crossings on the edges of a cell into patches of surface, each with a closed rim on
 * the cell's faces and vertices inside. On each face the crossings are put in ring order and
 * joined in pairs at the lowest total cost; each pair gets a way with one bend, and the ways of
 * all six faces are chained into rims. Patches leave `FindPatches` without vertices, and the
 * caller must give each one before `DividePatch`, `KeepApart` or `AreClose` read it. `DividePatch`
 * may replace that vertex by two, and `KeepApart` pulls vertices inwards while triangles cut each
 * other.
 */
#include "qdVerifierCore/src/triangulation/CellPatches.h"

#include "qdVerifierCore/src/triangulation/CellEdges.h"
#include "qdVerifierCore/src/triangulation/CutEachOther.h"
#include "qdVerifierCore/src/triangulation/PlaneSum.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <ranges>

namespace Verifier::Dual
{
namespace
{
using Vector2 = cadcam::qdTPoint2d<float>;

/// Where the surface leaves a face of a cell, and its normal in that face.
struct FacePoint
{
    Vector2 position;
    Vector2 normal;
};

/// Tells how unlikely it is that the surface runs from one point of a face to another one.
///
/// It's likely where it hardly turns, or where the planes at both points meet on the face. Then the shortest way is the
/// best one, as what overlaps hangs together. What only touches at an edge is separate: of two ways as long, that
/// around material is better. Walls and gaps end on the face where another plane cuts them off, and otherwise only if
/// nothing else is possible.
class LineCosts
{
public:
    LineCosts(const std::vector<FacePoint>& ring, const Vector2& low, const Vector2& high)
        : m_ring(ring), m_low(low), m_size(high - low)
    {
    }

    // The costs of all lines on a face are added up, so the three cases share one scale: around 1
    // or less where the planes meet, 2 where a wall or gap ends on the face, and up to 5 for
    // opposite normals along the way between them (turn 2, so 2 * 2 + 1).
    float Get(const FacePoint& a, const FacePoint& b) const
    {
        constexpr float kOfLength = 0.1f; // for a way as long as the face
        constexpr float kAroundAir = 0.01f;
        const float turn = 1 - Dot(a.normal, b.normal);
        const Vector2 way = b.position - a.position;
        // Normals point into the air, so two that point towards each other have air between them.
        // With a.normal (1, 0), b.normal (-1, 0) and b to the right of a, 1 > -1 holds.
        const bool isAroundAir = Dot(a.normal, way) > Dot(b.normal, way);
        // The turn counts 1 at most, and the small terms decide between ways that turn alike. A
        // right angle around material with its corner half a face from both points costs 1 + 0.1 *
        // (0.5 + 0.5) = 1.1, and around air 1.11.
        if (const std::optional<Vector2> corner = FindCorner(a, b))
            return std::min(1.0f, 3 * turn) + (isAroundAir ? kAroundAir : 0) +
                   kOfLength * (Length(*corner - a.position) + Length(*corner - b.position)) / m_size.x;
        // A crossing ends a wall or gap if its plane has a corner on the face with both others,
        // and if `a` lies behind that plane for a wall, or in front of it for a gap, by more than
        // 1% of the shorter side.
        const auto isEnd = [&](const FacePoint& c)
        {
            const float depth = Dot(c.normal, isAroundAir ? a.position - c.position : c.position - a.position);
            return FindCorner(a, c) && FindCorner(c, b) && depth > kMargin * std::min(m_size.x, m_size.y);
        };
        if (turn > 1 && std::ranges::any_of(m_ring, isEnd))
            return 2 + (isAroundAir ? 2 * kAroundAir : 0);
        // Two crossings can lie in the same place. The lower limit avoids 0 / 0, and the second
        // term is then 0.
        const float length = std::max(Length(way), std::numeric_limits<float>::min());
        return turn * turn + (std::abs(Dot(a.normal, way)) + std::abs(Dot(b.normal, way))) / (2 * length);
    }

private:
    static constexpr float kMargin = 0.01f; ///< of the face

    /// Where the planes at both points meet, if they do on the face.
    std::optional<Vector2> FindCorner(const FacePoint& a, const FacePoint& b) const
    {
        // Solves the two line equations by Cramer's rule, relative to the low corner; `place` is
        // still multiplied by `sine`. Normals (1, 0) at x = 0.3 and (0, 1) at y = 0.4 give sine 1
        // and place (0.3, 0.4).
        const float sine = a.normal.x * b.normal.y - a.normal.y * b.normal.x;
        const float ofA = Dot(a.normal, a.position - m_low);
        const float ofB = Dot(b.normal, b.position - m_low);
        const Vector2 place{ofA * b.normal.y - ofB * a.normal.y, ofB * a.normal.x - ofA * b.normal.x};
        // Compares before dividing, and takes the absolute value of `sine` so that its sign
        // doesn't matter. A corner may lie up to 1% of the size outside the face. Coincident
        // planes would pass this test with 0 <= 0, hence the separate test for sine 0.
        const auto isBetween = [sine](float scaled, float size)
        { return std::abs(scaled - sine * size / 2) <= std::abs(sine) * size * (0.5f + kMargin); };
        if (sine == 0 || !isBetween(place.x, m_size.x) || !isBetween(place.y, m_size.y))
            return {};
        return m_low + place / sine;
    }

    // Kept by reference, so the ring must outlive the costs.
    const std::vector<FacePoint>& m_ring;
    Vector2 m_low;
    Vector2 m_size;
};

/// Joins the corners of a ring two by two.
///
/// The first corner of a stretch goes with one that leaves an even number between them. What lies between them and what
/// lies behind are stretches again, so the best way is known for all short ones before the long ones need it.
class RingPairing
{
public:
    // The ring must have an even number of corners, as only stretches of even size get a choice.
    // For four corners, 0 can go with 1 (leaving 2 and 3) or with 3 (around 1 and 2), but not with
    // 2, since the line from 1 to 3 would cross it.
    RingPairing(const std::vector<FacePoint>& ring, const LineCosts& costs)
        : m_side(ring.size() + 1), m_best(m_side * m_side)
    {
        for (std::size_t size = 2; size <= ring.size(); size += 2)
            for (std::size_t first = 0; first + size <= ring.size(); ++first)
                for (std::size_t partner = first + 1; partner < first + size; partner += 2)
                {
                    const float cost = costs.Get(ring[first], ring[partner]) + GetBest(first + 1, partner).cost +
                                       GetBest(partner + 1, first + size).cost;
                    Choice& best = GetBest(first, first + size);
                    // The first partner is stored whatever it costs, because a fresh choice has
                    // cost 0 and would win otherwise. On a tie the nearer partner stays.
                    if (partner == first + 1 || cost < best.cost)
                        best = {cost, partner};
                }
    }

    /// Calls `use(a, b)` for the places in the ring that belong together.
    template <class Use>
    void ForEachPair(const Use& use)
    {
        ForEachPair(0, m_side - 1, use);
    }

private:
    struct Choice
    {
        float cost = 0;
        std::size_t partner = 0;
    };

    // The stretch runs from `first` up to, but without, `end`. Empty ones keep cost 0, which ends
    // the sums.
    Choice& GetBest(std::size_t first, std::size_t end) { return m_best[first * m_side + end]; }

    template <class Use>
    void ForEachPair(std::size_t first, std::size_t end, const Use& use)
    {
        if (first == end)
            return;
        const std::size_t partner = GetBest(first, end).partner;
        use(first, partner);
        ForEachPair(first + 1, partner, use);
        ForEachPair(partner + 1, end, use);
    }

    std::size_t m_side;
    std::vector<Choice> m_best;
};

/// All crossings on the edges of a face, in the order of a way around it.
std::vector<CrossingCorner> WalkAround(const BlockCrossings& crossings, int normalAxis, const Place& face)
{
    const int next = (normalAxis + 1) % 3;
    const int last = (normalAxis + 2) % 3;
    std::vector<CrossingCorner> ring;
    const auto addEdge = [&](int axis, const Place& edge, int place, bool isUpwards)
    {
        // Crossings of an edge are linked from below, so on the two sides that the way follows
        // downwards the part just added is reversed. Without that the ring would be out of order
        // and paired lines could cross.
        const std::size_t first = ring.size();
        for (auto i = crossings.FindCrossing(axis, edge); i != Crossing::kNone; i = crossings.GetCrossings()[i].next)
            ring.push_back({i, place});
        if (!isUpwards)
            std::reverse(ring.begin() + first, ring.end());
    };
    addEdge(next, face, 1, true);
    addEdge(last, GetNext(face, next), 0, true);
    addEdge(next, GetNext(face, last), 3, false);
    addEdge(last, face, 2, false);
    return ring;
}

// Six halvings leave 1/64 of the distance. The limit also ends the loops where a cut remains.
constexpr int kMostSteps = 6; ///< towards the middle, each half of the way

/// Whether the test is true for any two of so many.
template <class Test>
bool AnyTwo(std::size_t count, const Test& test)
{
    for (std::size_t i = 1; i < count; ++i)
        for (std::size_t k = 0; k < i; ++k)
            if (test(i, k))
                return true;
    return false;
}

/// Corners of a patch, one after another.
struct Stretch
{
    // May run past the end of the rim; corners are taken modulo its size.
    std::size_t first;
    std::size_t count = 0;
    PlaneSum planes{};
};

class PatchDivider
{
public:
    // Keeps a reference to the box and pointers to the crossings, so both must outlive the
    // divider.
    PatchDivider(const BlockCrossings& crossings, const Patch& patch, const geom::TAlignedBox3<float>& box) : m_box(box)
    {
        for (const Patch::Corner& corner : patch.rim)
            m_corners.push_back(&crossings.GetCrossings()[corner.crossing.crossing]);
    }

    void Add(std::size_t corner, PlaneSum& planes) const { planes.Add(Get(corner).position, Get(corner).normal); }

    bool Meet(const Stretch& stretch, const Vector& place) const
    {
        constexpr float kNear = 0.05f; // of the box
        // The negated comparison also refuses a place that isn't a number.
        for (std::size_t i = 0; i < stretch.count; ++i)
            if (const Crossing& crossing = Get(stretch.first + i);
                !(std::abs(Dot(crossing.normal, place - crossing.position)) <= kNear * m_box.GetSize().x))
                return false;
        return true;
    }

    /// On both sides, as far as all planes meet.
    Stretch Extend(Stretch stretch) const
    {
        while (TryExtend(stretch, stretch.first, stretch.first + stretch.count))
            ;
        // The corner before the first one, with the size added so that the unsigned index doesn't
        // fall below 0.
        while (TryExtend(stretch, stretch.first + m_corners.size() - 1, stretch.first + m_corners.size() - 1))
            ;
        return stretch;
    }

private:
    const Crossing& Get(std::size_t corner) const { return *m_corners[corner % m_corners.size()]; }

    bool TryExtend(Stretch& stretch, std::size_t first, std::size_t corner) const
    {
        if (stretch.count == m_corners.size())
            return false;
        // Works on a copy, so that a plane that doesn't fit leaves no trace in the stretch.
        Stretch longer{first % m_corners.size(), stretch.count + 1, stretch.planes};
        Add(corner, longer.planes);
        if (!Meet(longer, longer.planes.FindMeetingPoint(m_box)))
            return false;
        stretch = longer;
        return true;
    }

    const geom::TAlignedBox3<float>& m_box;
    std::vector<const Crossing*> m_corners;
};

/// When the rim bends so many times as far as expected.
bool HaveCuts(std::span<const Patch> patches, float bend = 1)
{
    struct Part
    {
        const Patch* patch;
        Corners corners;
    };
    std::vector<Vector> places;
    std::vector<Part> parts;
    for (const Patch& patch : patches)
    {
        const auto ofRim = static_cast<std::uint32_t>(places.size());
        const auto count = static_cast<std::uint32_t>(patch.rim.size());
        // Each corner adds two places, its crossing and the bend after it. The end of a way isn't
        // added, as it is the start of the next one: triangles that touch must share indices, or
        // `CutEachOther` would test their common corners as separate ones.
        for (const auto& [start, middle, end] : patch.rim | std::views::transform(&Patch::Corner::way))
            places.insert(places.end(), {start, middle + (bend - 1) * (middle - (start + end) / 2)});
        const auto ofVertices = static_cast<std::uint32_t>(places.size());
        places.insert(places.end(), patch.vertices.begin(), patch.vertices.end());
        for (std::uint32_t i = 0; i < count; ++i)
        {
            const std::uint32_t corner = ofRim + 2 * i;
            const std::uint32_t next = (i + 1) % count;
            const std::uint32_t vertex = ofVertices + patch.rim[i].vertex;
            const std::uint32_t nextVertex = ofVertices + patch.rim[next].vertex;
            parts.push_back({&patch, {corner, corner + 1, vertex}});
            parts.push_back({&patch, {corner + 1, ofRim + 2 * next, nextVertex}});
            // Where the rim passes from one vertex to the other, a third triangle closes the gap
            // between the two at the bend.
            if (vertex != nextVertex)
                parts.push_back({&patch, {corner + 1, nextVertex, vertex}});
        }
    }
    return AnyTwo(parts.size(),
        [&](std::size_t first, std::size_t second)
        {
            // In a patch with a single vertex all triangles share it, so they aren't tested
            // against each other.
            const auto& [patch, corners] = parts[first];
            return (patch != parts[second].patch || patch->vertices.size() > 1) &&
                   CutEachOther(places, corners, parts[second].corners);
        });
}
} // namespace

std::vector<FaceLine> FindFaceLines(const BlockCrossings& crossings, int normalAxis, const Place& face)
{
    const std::vector<CrossingCorner> ring = WalkAround(crossings, normalAxis, face);
    const int next = (normalAxis + 1) % 3;
    const int last = (normalAxis + 2) % 3;
    const auto toFace = [&](const Vector& vector) { return Vector2{vector[next], vector[last]}; };
    std::vector<FacePoint> points;
    for (const auto& [index, place] : ring)
    {
        const Crossing& crossing = crossings.GetCrossings()[index];
        Vector normal = crossing.normal;
        // A crossing without a normal gets one along its edge, out of the material. Odd places
        // belong to the edges along `next`, as numbered in `WalkAround`.
        if (normal == Vector())
            normal[place % 2 == 0 ? last : next] = crossing.isExit ? 1.0f : -1.0f;
        points.push_back({toFace(crossing.position), Normalized(toFace(normal))});
    }
    const LineCosts costs(
        points, toFace(crossings.GetPosition(face)), toFace(crossings.GetPosition(GetNext(GetNext(face, next), last))));
    std::vector<FaceLine> lines;
    RingPairing(points, costs).ForEachPair([&](std::size_t a, std::size_t b) { lines.push_back({ring[a], ring[b]}); });
    return lines;
}

std::vector<Way> FindWays(
    const BlockCrossings& crossings, int normalAxis, const Place& face, std::span<const FaceLine> lines)
{
    const int next = (normalAxis + 1) % 3;
    const int last = (normalAxis + 2) % 3;
    const geom::TAlignedBox3<float> box = crossings.GetInnerBox(face, GetNext(GetNext(face, next), last));
    std::vector<Way> ways;
    for (const FaceLine& line : lines)
    {
        PlaneSum planes;
        for (const CrossingCorner& end : line)
        {
            const Crossing& crossing = crossings.GetCrossings()[end.crossing];
            planes.Add(crossing.position, crossing.normal);
        }
        const auto getEnd = [&](int i) { return crossings.GetCrossings()[line[i].crossing].position; };
        ways.push_back({getEnd(0), planes.FindMeetingPoint(box), getEnd(1)});
    }
    const auto getSide = [=](const Vector& a, const Vector& b, const Vector& c)
    { return (b[next] - a[next]) * (c[last] - a[last]) - (b[last] - a[last]) * (c[next] - a[next]); };
    const auto cross = [&](std::size_t first, std::size_t second)
    {
        // Each way has two halves, so the four rounds test each half of one against each half of
        // the other. Products of 0 don't count: ways that only touch don't cross.
        for (int i = 0; i < 4; ++i)
        {
            const auto& [a, b] = std::pair(ways[first][i / 2], ways[first][i / 2 + 1]);
            const auto& [c, d] = std::pair(ways[second][i % 2], ways[second][i % 2 + 1]);
            if (getSide(a, b, c) * getSide(a, b, d) < 0 && getSide(c, d, a) * getSide(c, d, b) < 0)
                return true;
        }
        return false;
    };
    // Moves all bends halfway to the middle between their ends. The straight lines that they
    // approach don't cross, since the pairs of a face are nested. A bend 0.8 off its line ends at
    // most 0.0125 off it.
    for (int i = 0; i < kMostSteps && AnyTwo(ways.size(), cross); ++i)
        for (auto& [start, bend, end] : ways)
            bend = bend / 2 + (start + end) / 4;
    return ways;
}

std::vector<Patch> FindPatches(const BlockCrossings& crossings, const Place& cell)
{
    std::vector<CrossingCorner> corners;
    for (const CellEdge& edge : kCellEdges)
        for (auto i = crossings.FindCrossing(edge.axis, cell + edge.offset); i != Crossing::kNone;
             i = crossings.GetCrossings()[i].next)
            corners.push_back({i, edge.quadrant});
    struct RimLine
    {
        FaceLine ends;
        int normalAxis;
        Place face;
        Way way;
    };
    std::vector<RimLine> lines;
    for (int axis = 0; axis < 3; ++axis)
        for (const Place& face : {cell, GetNext(cell, axis)})
        {
            const std::vector<FaceLine> ofFace = FindFaceLines(crossings, axis, face);
            const std::vector<Way> ways = FindWays(crossings, axis, face, ofFace);
            for (std::size_t i = 0; i < ways.size(); ++i)
                lines.push_back({ofFace[i], axis, face, ways[i]});
        }

    std::vector<Patch> patches;
    while (!lines.empty()) // two of them end in each crossing
    {
        Patch& patch = patches.emplace_back();
        std::uint32_t crossing = lines.back().ends[0].crossing;
        const auto endsThere = [&](const RimLine& line)
        { return line.ends[0].crossing == crossing || line.ends[1].crossing == crossing; };
        // Follows the rim from line to line and removes each one used, so no line is left at the
        // starting crossing when the rim closes, and the search ends. Lines A-B, B-C and A-C,
        // begun at the last, give the rim A, C, B.
        for (auto line = lines.end() - 1; line != lines.end(); line = std::ranges::find_if(lines, endsThere))
        {
            auto& [ends, normalAxis, face, way] = *line;
            // Lines have no direction of their own; this one is turned so that it starts at the
            // current crossing.
            if (ends[0].crossing != crossing)
            {
                std::swap(ends[0], ends[1]);
                std::swap(way[0], way[2]);
            }
            // The corner is looked up again because the place in a line's end is that of the face,
            // while a patch needs that of the cell around the edge.
            patch.rim.push_back(
                {*std::ranges::find(corners, crossing, &CrossingCorner::crossing), normalAxis, face, way});
            crossing = ends[1].crossing;
            lines.erase(line);
        }
    }
    return patches;
}

void DividePatch(
    const BlockCrossings& crossings, const PlaneSum& walls, const geom::TAlignedBox3<float>& box, Patch& patch)
{
    const PatchDivider divider(crossings, patch, box);
    const std::size_t count = patch.rim.size();
    if (divider.Meet({0, count}, patch.vertices.front()))
        return;
    const Stretch first = divider.Extend({0});
    if (first.count % count == 0) // all planes meet, or the first one passes beside the box
        return;
    // Takes all remaining corners, whether their planes meet or not.
    Stretch second{first.first + first.count};
    while (second.count < count - first.count)
        divider.Add(second.first + second.count++, second.planes);
    // The walls may pull the vertex along the edge, but not off the planes of its own corners; if
    // they do, it's found without them.
    const auto findVertex = [&](const Stretch& stretch)
    {
        PlaneSum planes = stretch.planes;
        planes.Add(walls);
        const Vector vertex = planes.FindMeetingPoint(box);
        return divider.Meet(stretch, vertex) ? vertex : stretch.planes.FindMeetingPoint(box);
    };
    // Extending the second stretch only lets planes of the first one help to place its vertex. The
    // corners stay divided as before: of six, with the first stretch of three from corner 5,
    // corners 5, 0 and 1 get vertex 0, and 2, 3 and 4 get vertex 1.
    patch.vertices = {findVertex(first), findVertex(divider.Extend(second))};
    for (std::size_t i = 0; i < count; ++i)
        patch.rim[(first.first + i) % count].vertex = i < first.count ? 0 : 1;
}

Vector GetMiddle(std::span<const Patch::Corner> rim)
{
    Vector sum;
    // Each crossing ends one way and starts the next, so it counts twice in all, like each bend.
    // The rim must not be empty.
    for (const Patch::Corner& corner : rim)
        sum += corner.way[0] + 2 * corner.way[1] + corner.way[2];
    return sum / (4 * static_cast<float>(rim.size()));
}

void KeepApart(std::span<Patch> patches)
{
    // One cut moves all patches of the cell. Those with two vertices first fall back to one
    // between them, which uses up a step, and only then approach the middle of their rim.
    for (int i = 0; i < kMostSteps && HaveCuts(patches); ++i)
        for (auto& [rim, vertices] : patches)
            if (vertices.size() > 1)
            {
                vertices = {(vertices[0] + vertices[1]) / 2};
                for (Patch::Corner& corner : rim)
                    corner.vertex = 0;
            }
            else
                vertices.front() = (vertices.front() + GetMiddle(rim)) / 2;
}

bool AreClose(std::span<const Patch> patches)
{
    // Bends twice as far from the straight lines show surfaces that would cut each other if they
    // bent a little more; the vertices stay where they are.
    return HaveCuts(patches, 2);
}
} // namespace Verifier::Dual
