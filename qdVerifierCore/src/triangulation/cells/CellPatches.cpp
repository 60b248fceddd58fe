#include "qdVerifierCore/src/triangulation/cells/CellPatches.h"

#include "geometry2d/intersect/qd2dSegmentIntersections.h"
#include "qdVerifierCore/src/triangulation/reduction/CutEachOther.h"
#include "qdVerifierCore/src/workpiece/WireCuts.h"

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
    bool isEntry; ///< whether the way around the face, counter-clockwise, leads into material there
};

/// Rates how unlikely it is that the surface runs from one point of a face to another one.
///
/// It is likely where the surface hardly turns, or where the planes at both points meet on the face. Among such ways
/// the shortest one is best, as material that overlaps hangs together. Material that only touches at an edge counts as
/// separate: of two ways of the same length, the one around material is better. It is most unlikely that the surface
/// looks into its material.
class LineCosts
{
public:
    LineCosts(const Vector2& low, const Vector2& high)
        : m_low(low), m_size(high - low), m_longestSide(std::max({m_size.x, m_size.y, kLeast}))
    {
    }

    /// `a` comes first on the way around the face.
    float Get(const FacePoint& a, const FacePoint& b) const
    {
        const Vector2 way = b.position - a.position;
        const Vector2 inwards = a.isEntry ? Vector2{way.y, -way.x} : Vector2{-way.y, way.x};
        const float insideOut = Dot(a.normal + b.normal, inwards) / (2 * std::max(Length(way), kLeast));
        return GetOfShape(a, b) + std::max(insideOut, 0.0f);
    }

private:
    float GetOfShape(const FacePoint& a, const FacePoint& b) const
    {
        constexpr float kOfLength = 0.1f; // for a way as long as the face
        constexpr float kAroundAir = 0.01f;
        const float turn = 1 - Dot(a.normal, b.normal);
        const Vector2 way = b.position - a.position;
        const bool isAroundAir = Dot(a.normal, way) > Dot(b.normal, way);
        if (const std::optional<Vector2> corner = FindCorner(a, b))
            return std::min(1.0f, 3 * turn) + (isAroundAir ? kAroundAir : 0) +
                   kOfLength * (Length(*corner - a.position) + Length(*corner - b.position)) / m_longestSide;
        const float length = std::max(Length(way), kLeast);
        return turn * turn + (std::abs(Dot(a.normal, way)) + std::abs(Dot(b.normal, way))) / (2 * length);
    }

    /// Where the planes at both points meet, if they do on the face.
    std::optional<Vector2> FindCorner(const FacePoint& a, const FacePoint& b) const
    {
        constexpr float kMargin = 0.01f; // of the face
        const float sine = a.normal.x * b.normal.y - a.normal.y * b.normal.x;
        const float ofA = Dot(a.normal, a.position - m_low);
        const float ofB = Dot(b.normal, b.position - m_low);
        const Vector2 place{ofA * b.normal.y - ofB * a.normal.y, ofB * a.normal.x - ofA * b.normal.x};
        const auto isBetween = [sine](float scaled, float size)
        { return std::abs(scaled - sine * size / 2) <= std::abs(sine) * size * (0.5f + kMargin); };
        if (sine == 0 || !isBetween(place.x, m_size.x) || !isBetween(place.y, m_size.y))
            return {};
        return m_low + place / sine;
    }

    static constexpr float kLeast = std::numeric_limits<float>::min();

    Vector2 m_low;
    Vector2 m_size; ///< a face at an edge of the stock may have none
    float m_longestSide;
};

/// Joins the points around a face two by two, so that no lines cross and the sum of their costs is least.
///
/// The first point of a stretch goes with one that leaves an even number between them. What lies between them and what
/// lies behind are stretches again. So the best way is computed for all short stretches first, and then for longer ones
/// from these (dynamic programming).
class RingPairing
{
public:
    /// `getCost(a, b)` rates a line from one point to a later one.
    template <class GetCost>
    RingPairing(std::size_t count, const GetCost& getCost) : m_side(count + 1), m_best(m_side * m_side)
    {
        for (std::size_t size = 2; size <= count; size += 2)
            for (std::size_t first = 0; first + size <= count; ++first)
                for (std::size_t partner = first + 1; partner < first + size; partner += 2)
                {
                    const float cost = getCost(first, partner) + GetBest(first + 1, partner).cost +
                                       GetBest(partner + 1, first + size).cost;
                    Choice& best = GetBest(first, first + size);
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

std::vector<CrossingCorner> FindRing(const BlockCrossings& crossings, int normalAxis, const Place& face)
{
    return WalkAround(normalAxis, face,
        [&](int axis, const Place& edge, const auto& add)
        {
            for (auto i = crossings.FindCrossing(axis, edge); i != Crossing::kNone; i = crossings[i].next)
                add(i);
        });
}

constexpr int kMostSteps = 6; ///< towards the middle, each half of the way

/// A stretch of the rim of a patch: corners that follow each other.
struct Stretch
{
    std::size_t first;
    std::size_t count = 0;
    PlaneSum planes{};
};

/// Finds which corners on the rim of a patch belong to which of its vertices, for `DividePatch`.
class PatchDivider
{
public:
    PatchDivider(const BlockCrossings& crossings, const Patch& patch, const geom::TAlignedBox3<float>& box)
        : m_crossings(crossings.GetCrossings()), m_rim(patch.rim), m_box(box)
    {
    }

    void Add(std::size_t corner, PlaneSum& planes) const { planes.Add(Get(corner).position, Get(corner).normal); }

    bool Meet(const Stretch& stretch, const Vector& place) const
    {
        for (std::size_t i = 0; i < stretch.count; ++i)
            if (const Crossing& crossing = Get(stretch.first + i);
                !(std::abs(Dot(crossing.normal, place - crossing.position)) <= kNear * m_box.GetSize().x))
                return false;
        return true;
    }

    bool HasEdge(const Stretch& stretch) const
    {
        for (std::size_t i = 1; i < stretch.count; ++i)
            if (IsEdge(stretch.first, stretch.first + i))
                return true;
        return false;
    }

    /// Whether the surface bends around material somewhere, as at the edges of grooves. Ends of slits are all hollow.
    bool HasCrest() const
    {
        for (std::size_t i = 0; i < m_rim.size(); ++i)
            if (IsEdge(i, i + 1) && Dot(Get(i + 1).normal - Get(i).normal, Get(i + 1).position - Get(i).position) > 0)
                return true;
        return false;
    }

    /// Adds the surface beside a stretch if both meet in a valley, which may run through the next cell.
    bool AddValley(Stretch& stretch) const
    {
        const std::size_t first = stretch.first + m_rim.size();
        const std::size_t end = first + stretch.count;
        for (const auto& [own, beside] : {std::pair(end - 1, end), std::pair(first, first - 1)})
            if (const Vector way = Get(beside).position - Get(own).position;
                std::min(Dot(Get(own).normal, way), -Dot(Get(beside).normal, way)) > kNear * m_box.GetSize().x)
            {
                Add(beside, stretch.planes);
                return true;
            }
        return false;
    }

    /// Whether a vertex is near the cell. Surfaces that are nearly parallel may meet far away.
    bool IsNear(const Vector& vertex) const
    {
        constexpr float kFarthest = 0.2f; // of the box
        geom::TAlignedBox3<float> space;
        for (const Patch::Corner& corner : m_rim)
            space.Extend(corner.line.way[0]);
        return space.Grown(kFarthest * m_box.GetSize().x).Contains(vertex);
    }

    /// Whether the vertices of a stretch and of the rest lie the other way round than their corners.
    bool IsFolded(const Stretch& stretch, const Vector& vertex, const Vector& other) const
    {
        constexpr float kAway = -0.25f; // the cosine of the angle between both ways; steps on slopes have some
        const std::size_t first = stretch.first + m_rim.size();
        const auto isAway = [&](std::size_t own, std::size_t beside)
        {
            const Vector way = Get(own).position - Get(beside).position;
            return Dot(vertex - other, way) < kAway * Length(vertex - other) * Length(way);
        };
        return isAway(first, first - 1) || isAway(first + stretch.count - 1, first + stretch.count);
    }

    /// Leaves corners at both ends of a stretch to the rest, if they belong to its vertex, too, and lie nearer to it.
    /// Else the surface would be folded there.
    void LeaveNearer(Stretch& stretch, const Vector& vertex, const Vector& other) const
    {
        const auto isOfRest = [&](std::size_t corner)
        {
            const Vector& place = Get(corner).position;
            return stretch.count > 1 && Length(place - other) < Length(place - vertex) && Meet({corner, 1}, other);
        };
        while (isOfRest(stretch.first + stretch.count - 1))
            --stretch.count;
        for (; isOfRest(stretch.first); --stretch.count)
            ++stretch.first;
    }

    /// Extends a stretch on both sides, as far as all of its planes meet in one place.
    Stretch Extend(Stretch stretch) const
    {
        while (TryExtend(stretch, stretch.first, stretch.first + stretch.count))
            ;
        while (TryExtend(stretch, stretch.first + m_rim.size() - 1, stretch.first + m_rim.size() - 1))
            ;
        return stretch;
    }

private:
    static constexpr float kNear = 0.05f; ///< of the box

    const Crossing& Get(std::size_t i) const { return m_crossings[m_rim[i % m_rim.size()].crossing.crossing]; }

    bool IsEdge(std::size_t a, std::size_t b) const
    {
        constexpr float kRound = 0.98f; // the cosine on a round surface
        return Dot(Get(a).normal, Get(b).normal) < kRound;
    }

    /// Whether a place lies in front of a plane that has the whole patch behind it.
    bool IsOutside(const Vector& place) const
    {
        const auto isBefore = [&](const Vector& point, std::size_t i)
        { return Dot(Get(i).normal, point - Get(i).position) > kNear * m_box.GetSize().x; };
        for (std::size_t i = 0; i < m_rim.size(); ++i)
            if (isBefore(place, i) && std::ranges::none_of(m_rim,
                                          [&](const Patch::Corner& corner) { return isBefore(corner.line.way[0], i); }))
                return true;
        return false;
    }

    /// Adds a corner to the stretch if the planes still meet. Planes that don't meet on the way between their corners
    /// have another surface between them.
    bool TryExtend(Stretch& stretch, std::size_t first, std::size_t corner) const
    {
        const std::size_t link = corner == first ? corner : corner - 1;
        if (stretch.count == m_rim.size() ||
            (stretch.count > 0 && !Meet({link, 2}, m_rim[link % m_rim.size()].line.way[1])))
            return false;
        Stretch longer{first % m_rim.size(), stretch.count + 1, stretch.planes};
        Add(corner, longer.planes);
        const Vector place = longer.planes.FindMeetingPoint(m_box);
        if (!Meet(longer, place) || IsOutside(place))
            return false;
        stretch = longer;
        return true;
    }

    const std::vector<Crossing>& m_crossings;
    const std::vector<Patch::Corner>& m_rim;
    const geom::TAlignedBox3<float>& m_box;
};

/// Finds the patches of a cell that go through others or through themselves.
std::vector<const Patch*> FindCut(std::span<const Patch> patches)
{
    struct Triangle
    {
        const Patch* patch;
        Corners corners;
    };
    std::vector<Vector> places;
    std::vector<Triangle> triangles; // patch by patch
    for (const Patch& patch : patches)
    {
        const auto ofRim = static_cast<std::uint32_t>(places.size());
        const auto count = static_cast<std::uint32_t>(patch.rim.size());
        for (const Patch::Corner& corner : patch.rim)
            places.insert(places.end(), {corner.line.way[0], corner.line.way[1]});
        const auto ofVertices = static_cast<std::uint32_t>(places.size());
        places.insert(places.end(), patch.vertices.begin(), patch.vertices.end());
        for (std::uint32_t i = 0; i < count; ++i)
        {
            const std::uint32_t next = (i + 1) % count;
            const std::uint32_t vertex = ofVertices + patch.rim[i].vertex;
            const std::uint32_t nextVertex = ofVertices + patch.rim[next].vertex;
            const std::uint32_t bend = ofRim + 2 * i + 1;
            triangles.push_back({&patch, {bend - 1, bend, vertex}});
            triangles.push_back({&patch, {bend, ofRim + 2 * next, nextVertex}});
            if (vertex != nextVertex)
                triangles.push_back({&patch, {bend, nextVertex, vertex}});
        }
    }
    std::vector<const Patch*> cut;
    for (auto first = triangles.begin(); first != triangles.end(); ++first)
        for (auto second = triangles.begin(); second != first; ++second)
            if ((first->patch != second->patch || first->patch->vertices.size() > 1) &&
                CutEachOther(places, first->corners, second->corners))
                for (const Patch* const patch : {first->patch, second->patch})
                    if (std::ranges::find(cut, patch) == cut.end())
                        cut.push_back(patch);
    return cut;
}

std::vector<FaceLine> JoinCrossings(const BlockCrossings& grid, int normalAxis, const Place& face,
    std::span<const Crossing> crossings, const std::vector<CrossingCorner>& ring)
{
    const int next = (normalAxis + 1) % 3;
    const int last = (normalAxis + 2) % 3;
    const auto toFace = [&](const Vector& vector) { return Vector2{vector[next], vector[last]}; };
    std::vector<FacePoint> points;
    for (const auto& [index, place] : ring)
    {
        const Crossing& crossing = crossings[index];
        Vector normal = crossing.normal;
        if (normal == Vector())
            normal[place % 2 == 0 ? last : next] = crossing.isExit ? 1.0f : -1.0f;
        points.push_back({toFace(crossing.position), Normalized(toFace(normal)), (place < 2) != crossing.isExit});
    }
    const Place opposite = GetNext(GetNext(face, next), last);
    const LineCosts costs(toFace(grid.GetPosition(face)), toFace(grid.GetPosition(opposite)));
    const geom::TAlignedBox3<float> box = grid.GetInnerBox(face, opposite);
    const auto makeLine = [&](std::size_t a, std::size_t b) -> FaceLine
    {
        const Crossing& start = crossings[ring[a].crossing];
        const Crossing& end = crossings[ring[b].crossing];
        PlaneSum planes;
        planes.Add(start.position, start.normal);
        planes.Add(end.position, end.normal);
        return {{ring[a], ring[b]}, {start.position, planes.FindMeetingPoint(box), end.position}};
    };
    const auto join = [&](const auto& getCost)
    {
        std::vector<FaceLine> lines;
        RingPairing(points.size(), getCost)
            .ForEachPair([&](std::size_t a, std::size_t b) { lines.push_back(makeLine(a, b)); });
        return lines;
    };
    const auto getCost = [&](std::size_t a, std::size_t b) { return costs.Get(points[a], points[b]); };
    std::vector<FaceLine> lines = join(getCost);
    const WireCuts& wires = grid.GetStock().GetWireCuts();
    const auto crossesSlit = [&](const FaceLine& line) { return wires.HavePassed(line.way); };
    if (lines.size() > 1 && !wires.IsEmpty() && std::ranges::any_of(lines, crossesSlit))
    {
        constexpr float kWorst = 100; // more than for any shape
        lines = join(
            [&](std::size_t a, std::size_t b) { return getCost(a, b) + (crossesSlit(makeLine(a, b)) ? kWorst : 0); });
    }
    const auto getWay = [&](const FaceLine& line) {
        return cadcam::qd2dPolyLine<float>({toFace(line.way[0]), toFace(line.way[1]), toFace(line.way[2])});
    };
    for (FaceLine& line : lines) // planes of thin parts may pass each other, straight ways don't
        if (std::ranges::any_of(lines, [&](const FaceLine& other)
                { return &other != &line && cadcam::DoPolylinesIntersect(getWay(line), getWay(other)); }))
            line.way[1] = (line.way[0] + line.way[2]) / 2;
    return lines;
}
} // namespace

std::vector<FaceLine> FindFaceLines(const BlockCrossings& crossings, int normalAxis, const Place& face)
{
    return JoinCrossings(crossings, normalAxis, face, crossings.GetCrossings(), FindRing(crossings, normalAxis, face));
}

void PatchFinder::AddFace(const BlockCrossings& grid, int normalAxis, const Place& face,
    std::span<const Crossing> crossings, const std::vector<CrossingCorner>& ring)
{
    const std::vector<FaceLine> lines = JoinCrossings(grid, normalAxis, face, crossings, ring);
    for (const FaceLine& line : lines)
        m_lines.push_back({line.ends[0], line, normalAxis, face, lines.size() == 1});
}

std::vector<Patch> PatchFinder::Find()
{
    std::vector<Patch> patches;
    while (!m_lines.empty()) // two of them end in each crossing
    {
        std::vector<Patch::Corner>& rim = patches.emplace_back().rim;
        std::uint32_t crossing = m_lines.back().crossing.crossing;
        const auto endsThere = [&](const Patch::Corner& corner)
        { return std::ranges::find(corner.line.ends, crossing, &CrossingCorner::crossing) != corner.line.ends.end(); };
        for (auto next = m_lines.end() - 1; next != m_lines.end(); next = std::ranges::find_if(m_lines, endsThere))
        {
            auto& [ends, way] = rim.emplace_back(*next).line;
            m_lines.erase(next);
            if (ends[0].crossing != crossing)
            {
                std::ranges::reverse(ends);
                std::ranges::reverse(way);
            }
            crossing = ends[1].crossing;
        }
        const Patch::Corner* last = &rim.back();
        for (Patch::Corner& corner : rim) // the cell lies between the places of its two faces at the edge
        {
            const auto [from, to] = std::pair(last->line.ends[1].place, corner.line.ends[0].place);
            corner.crossing = {corner.line.ends[0].crossing, (from + 1) % 4 == to ? to : from};
            last = &corner;
        }
    }
    return patches;
}

std::vector<Patch> FindPatches(const BlockCrossings& crossings, const Place& cell)
{
    PatchFinder finder;
    for (int axis = 0; axis < 3; ++axis)
        for (const Place& face : {cell, GetNext(cell, axis)})
            finder.AddFace(crossings, axis, face, crossings.GetCrossings(), FindRing(crossings, axis, face));
    return finder.Find();
}

void DividePatch(const BlockCrossings& crossings, const PlaneSum& walls, const Crossing* top,
    const geom::TAlignedBox3<float>& box, bool mayStray, Patch& patch)
{
    const auto getCosine = [&](const Patch::Corner& corner)
    {
        const auto getNormal = [&](int end) { return crossings[corner.line.ends[end]].normal; };
        return Dot(getNormal(0), getNormal(1));
    };
    const float sharpest = std::ranges::min(patch.rim | std::views::transform(getCosine));
    if (walls.GetCount() == 0 && sharpest >= kSmooth)
        return;
    const PatchDivider divider(crossings, patch, box);
    const std::size_t count = patch.rim.size();
    PlaneSum planes;
    if (top)
        planes.Add(top->position, top->normal);
    Stretch first = divider.Extend({.first = 0, .planes = planes});
    if (first.count % count == 0) // all planes meet, or the first one passes beside the box
        return;
    Stretch second{.first = first.first + first.count, .planes = planes};
    while (second.count < count - first.count)
        divider.Add(second.first + second.count++, second.planes);
    const auto findVertex = [&](Stretch stretch) -> std::optional<Vector>
    {
        PlaneSum planes = stretch.planes;
        planes.Add(walls);
        if (const Vector vertex = planes.FindMeetingPoint(box); walls.GetCount() > 0 && divider.Meet(stretch, vertex))
            return vertex;
        if (!divider.HasEdge(stretch) && !(divider.HasCrest() && divider.AddValley(stretch)))
            return std::nullopt;
        return stretch.planes.FindMeetingPoint(box);
    };
    const auto getMiddle = [&](const Stretch& stretch)
    {
        Vector sum;
        for (std::size_t i = 0; i < stretch.count; ++i)
            sum += patch.rim[(stretch.first + i) % count].line.way[0];
        return sum / static_cast<float>(stretch.count);
    };
    const std::optional<Vector> vertex = findVertex(first);
    const std::optional<Vector> other = findVertex(divider.Extend(second));
    constexpr float kFold = -0.1f; // a cosine; corners of narrow ledges may lie square to the way between their ends
    if (!vertex || !other ||
        Dot(Normalized(*other - *vertex), Normalized(getMiddle(second) - getMiddle(first))) < kFold)
        return;
    if (!mayStray)
    {
        divider.LeaveNearer(first, *vertex, *other);
        const bool isNear = walls.GetCount() > 0 || (divider.IsNear(*vertex) && divider.IsNear(*other));
        if (!isNear || divider.IsFolded(first, *vertex, *other))
            return;
    }
    if (top)
        patch.edge = patch.vertices.front();
    patch.vertices = {*vertex, *other};
    for (std::size_t i = 0; i < count; ++i)
        patch.rim[(first.first + i) % count].vertex = i < first.count ? 0 : 1;
}

Vector GetMiddle(std::span<const Patch::Corner> rim)
{
    Vector sum;
    for (const Patch::Corner& corner : rim)
        sum += corner.line.way[0] + 2 * corner.line.way[1] + corner.line.way[2];
    return sum / (4 * static_cast<float>(rim.size()));
}

/// Each vertex that is involved first moves towards the middle of its rim, so that thin sheets keep their thickness. If
/// patches still cut each other, their vertices move to one place: from there, no two patches run through each other to
/// their rims.
void KeepApart(std::span<Patch> patches)
{
    constexpr int kLast = 2 * kMostSteps;
    for (int i = 1; i <= kLast; ++i)
    {
        const std::vector<const Patch*> cut = FindCut(patches);
        if (cut.empty())
            return;
        Vector meetingPlace;
        for (const Patch* const patch : cut)
            meetingPlace += GetMiddle(patch->rim) / static_cast<float>(cut.size());
        for (Patch& patch : patches)
            if (std::ranges::find(cut, &patch) != cut.end())
            {
                const Vector target = i <= kMostSteps ? GetMiddle(patch.rim) : meetingPlace;
                const Vector from = (patch.vertices.front() + patch.vertices.back()) / 2;
                patch.vertices = {patch.edge ? *patch.edge : i < kLast ? (from + target) / 2 : target};
                patch.edge.reset();
                for (Patch::Corner& corner : patch.rim)
                    corner.vertex = 0;
            }
    }
}
} // namespace Verifier::Dual
