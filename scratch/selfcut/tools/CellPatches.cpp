#include "qdVerifierCore/src/triangulation/CellPatches.h"

#include "geometry2d/intersect/qd2dSegmentIntersections.h"
#include "qdVerifierCore/src/triangulation/CutEachOther.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cmath>
#include <limits>
#include <optional>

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
/// around material is better.
class LineCosts
{
public:
    LineCosts(const Vector2& low, const Vector2& high) : m_low(low), m_size(high - low) {}

    float Get(const FacePoint& a, const FacePoint& b) const
    {
        constexpr float kOfLength = 0.1f; // for a way as long as the face
        constexpr float kAroundAir = 0.01f;
        const float turn = 1 - Dot(a.normal, b.normal);
        const Vector2 way = b.position - a.position;
        const bool isAroundAir = Dot(a.normal, way) > Dot(b.normal, way);
        if (const std::optional<Vector2> corner = FindCorner(a, b))
            return std::min(1.0f, 3 * turn) + (isAroundAir ? kAroundAir : 0) +
                   kOfLength * (Length(*corner - a.position) + Length(*corner - b.position)) / m_size.x;
        const float length = std::max(Length(way), std::numeric_limits<float>::min());
        return turn * turn + (std::abs(Dot(a.normal, way)) + std::abs(Dot(b.normal, way))) / (2 * length);
    }

private:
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

/// All crossings on the edges of a face, in the order of a way around it.
std::vector<CrossingCorner> WalkAround(const BlockCrossings& crossings, int normalAxis, const Place& face)
{
    std::vector<CrossingCorner> ring;
    for (const auto& [axis, edge, place, isUpwards] : GetEdgesAround(normalAxis, face))
    {
        const std::size_t first = ring.size();
        for (auto i = crossings.FindCrossing(axis, edge); i != Crossing::kNone; i = crossings.GetCrossings()[i].next)
            ring.push_back({i, place});
        if (!isUpwards)
            std::reverse(ring.begin() + first, ring.end());
    }
    return ring;
}

constexpr int kMostSteps = 6; ///< towards the middle, each half of the way

/// Corners of a patch, one after another.
struct Stretch
{
    std::size_t first;
    std::size_t count = 0;
    PlaneSum planes{};
};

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

    /// On both sides, as far as all planes meet.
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

    /// Beyond a plane that the whole patch lies behind.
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

    /// Planes that don't meet on the way between their corners have another surface between them.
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

/// What the patches of a cell are made of, to see where they go through each other.
///
/// Where a rim is alone on a face without a vertex, the cell beside tells how it bends there. Then the patch lies
/// somewhere in the pyramid between its vertex and the face, whose sides stand for it if the cell's corners are given.
class PatchTriangles
{
public:
    explicit PatchTriangles(
        std::span<const Patch> patches, const Place& cell = {}, std::vector<Vector> cellCorners = {})
        : m_cell(cell), m_places(std::move(cellCorners))
    {
        const bool hasPyramids = !m_places.empty();
        for (const Patch& patch : patches)
        {
            const auto ofRim = static_cast<std::uint32_t>(m_places.size());
            const auto count = static_cast<std::uint32_t>(patch.rim.size());
            for (const Patch::Corner& corner : patch.rim)
                m_places.insert(m_places.end(), {corner.line.way[0], corner.line.way[1]});
            const auto ofVertices = static_cast<std::uint32_t>(m_places.size());
            m_places.insert(m_places.end(), patch.vertices.begin(), patch.vertices.end());
            for (std::uint32_t i = 0; i < count; ++i)
            {
                const std::uint32_t next = (i + 1) % count;
                const std::uint32_t vertex = ofVertices + patch.rim[i].vertex;
                const std::uint32_t nextVertex = ofVertices + patch.rim[next].vertex;
                if (hasPyramids && patch.rim[i].isAlone)
                    AddPyramid(patch, patch.rim[i], vertex);
                else
                {
                    const std::uint32_t bend = ofRim + 2 * i + 1;
                    m_triangles.push_back({&patch, {bend - 1, bend, vertex}});
                    m_triangles.push_back({&patch, {bend, ofRim + 2 * next, nextVertex}});
                    if (vertex != nextVertex)
                        m_triangles.push_back({&patch, {bend, nextVertex, vertex}});
                }
            }
        }
    }

    /// Those that go through others or themselves.
    std::vector<const Patch*> FindCut() const
    {
        std::vector<const Patch*> cut;
        for (auto first = m_triangles.begin(); first != m_triangles.end(); ++first)
            for (auto second = m_triangles.begin(); second != first; ++second)
                if ((first->patch != second->patch || first->patch->vertices.size() > 1) &&
                    CutEachOther(m_places, first->corners, second->corners))
                    for (const Patch* const patch : {first->patch, second->patch})
                        if (std::ranges::find(cut, patch) == cut.end())
                            cut.push_back(patch);
        return cut;
    }

private:
    struct Triangle
    {
        const Patch* patch;
        Corners corners;
    };

    void AddPyramid(const Patch& patch, const Patch::Corner& corner, std::uint32_t vertex)
    {
        const std::uint32_t next = 1u << (corner.normalAxis + 1) % 3;
        const std::uint32_t last = 1u << (corner.normalAxis + 2) % 3;
        const std::uint32_t first = corner.face == m_cell ? 0 : 1u << corner.normalAxis;
        const std::array ring{first, first | next, first | next | last, first | last};
        for (int side = 0; side < 4; ++side)
            m_triangles.push_back({&patch, {ring[side], ring[(side + 1) % 4], vertex}});
    }

    Place m_cell;
    std::vector<Vector> m_places;
    std::vector<Triangle> m_triangles; ///< patch by patch
};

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
        points.push_back({toFace(crossing.position), Normalized(toFace(normal))});
    }
    const Place opposite = GetNext(GetNext(face, next), last);
    const LineCosts costs(toFace(grid.GetPosition(face)), toFace(grid.GetPosition(opposite)));
    const geom::TAlignedBox3<float> box = grid.GetInnerBox(face, opposite);
    std::vector<FaceLine> lines;
    RingPairing(points, costs)
        .ForEachPair(
            [&](std::size_t a, std::size_t b)
            {
                const Crossing& start = crossings[ring[a].crossing];
                const Crossing& end = crossings[ring[b].crossing];
                PlaneSum planes;
                planes.Add(start.position, start.normal);
                planes.Add(end.position, end.normal);
                lines.push_back({{ring[a], ring[b]}, {start.position, planes.FindMeetingPoint(box), end.position}});
            });
    const auto getWay = [&](const FaceLine& line)
    { return cadcam::qd2dPolyLine<float>({toFace(line.way[0]), toFace(line.way[1]), toFace(line.way[2])}); };
    for (FaceLine& line : lines) // planes of thin parts may pass each other, straight ways don't
        if (std::ranges::any_of(lines, [&](const FaceLine& other)
                { return &other != &line && cadcam::DoPolylinesIntersect(getWay(line), getWay(other)); }))
            line.way[1] = (line.way[0] + line.way[2]) / 2;
    return lines;
}
} // namespace

std::array<FaceEdge, 4> GetEdgesAround(int normalAxis, const Place& face)
{
    const int next = (normalAxis + 1) % 3;
    const int last = (normalAxis + 2) % 3;
    return {{{next, face, 1, true}, {last, GetNext(face, next), 0, true}, {next, GetNext(face, last), 3, false},
        {last, face, 2, false}}};
}

std::vector<FaceLine> FindFaceLines(const BlockCrossings& crossings, int normalAxis, const Place& face)
{
    return JoinCrossings(
        crossings, normalAxis, face, crossings.GetCrossings(), WalkAround(crossings, normalAxis, face));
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
            finder.AddFace(crossings, axis, face, crossings.GetCrossings(), WalkAround(crossings, axis, face));
    return finder.Find();
}

void DividePatch(const BlockCrossings& crossings, const PlaneSum& walls, const Crossing* top,
    const geom::TAlignedBox3<float>& box, Patch& patch)
{
    const PatchDivider divider(crossings, patch, box);
    const std::size_t count = patch.rim.size();
    PlaneSum planes;
    if (top)
        planes.Add(top->position, top->normal);
    const Stretch first = divider.Extend({.first = 0, .planes = planes});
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
    const std::optional<Vector> vertex = findVertex(first);
    const std::optional<Vector> other = findVertex(divider.Extend(second));
    if (!vertex || !other)
        return;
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

/// Each vertex first goes towards the middle of its rim, so that films keep their thickness. Those that cut each other
/// all the same go to one place: from there, no two patches run through each other to their rims.
void KeepApart(std::span<Patch> patches)
{
    constexpr int kLast = 2 * kMostSteps;
    for (int i = 1; i <= kLast; ++i)
    {
        const std::vector<const Patch*> cut = PatchTriangles(patches).FindCut();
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
                patch.vertices = {i < kLast ? (from + target) / 2 : target};
                for (Patch::Corner& corner : patch.rim)
                    corner.vertex = 0;
            }
    }
}

bool AreClose(const BlockCrossings& crossings, const Place& cell, std::span<const Patch> patches)
{
    static const char* at = getenv("NEAR");
    static Vector place; if (at) sscanf(at, "%f,%f,%f", &place.x, &place.y, &place.z);
    const Vector low = crossings.GetPosition(cell), high = crossings.GetPosition(cell + Place{1, 1, 1}), mid = (low + high) / 2;
    if (at && Length(place - mid) < 1.3 * (high.x - low.x)) {
        std::printf("cell (%g %g %g) to (%g %g %g)\n", low.x, low.y, low.z, high.x, high.y, high.z);
        for (const Patch& p : patches) { std::printf(" patch"); for (auto& v : p.vertices) std::printf(" (%g %g %g)", v.x, v.y, v.z); std::puts("");
            for (auto& c : p.rim) { auto& n = crossings.GetCrossings()[c.crossing.crossing].normal; std::printf("   %u n(%.3f %.3f %.3f) axis %d alone %d vertex %u:", c.crossing.crossing, n.x, n.y, n.z, c.normalAxis, c.isAlone, c.vertex); for (auto& w : c.line.way) std::printf(" (%g %g %g)", w.x, w.y, w.z); std::puts(""); } }
    }
    if (std::ranges::any_of(patches, [](const Patch& patch) { return patch.vertices.size() > 1; }))
        return true; // from one of them a patch may run through what belongs to the other one
    std::vector<Vector> corners;
    for (int i = 0; i < 8; ++i)
        corners.push_back(crossings.GetPosition(cell + Place{i & 1, i >> 1 & 1, i >> 2}));
    return patches.size() > 1 && !PatchTriangles(patches, cell, std::move(corners)).FindCut().empty();
}
} // namespace Verifier::Dual
