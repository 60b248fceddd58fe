#include "qdVerifierCore/src/rendering/SmoothBorders.h"

#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/rendering/VertexNumbers.h"
#include "qdVerifierCore/src/triangulation/colors/JoinFaces.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <ranges>
#include <tuple>
#include <utility>

namespace Verifier
{
namespace
{
using Dual::Vector;

constexpr std::uint32_t kNone = 0xFFFFFFFF;

class BorderSmoother
{
public:
    BorderSmoother(Dual::Surface& surface, float precision)
        : m_surface(surface), m_precision(precision), m_places(surface.vertices.size())
    {
        const auto isOther = [&](const Dual::Triangle& each)
        { return (each.kind & kOfFace) && each.kind != surface.triangles[0].kind; };
        if (std::ranges::none_of(surface.triangles, isOther))
            return;
        for (std::uint32_t i = 0; i < surface.vertices.size(); ++i)
            m_numbers.push_back(FindPlace(i));
        FindStops();
    }

    /// The ends of borders that would move if the surface went on there.
    const std::vector<Vector>& GetEnds() const { return m_ends; }
    bool IsStop(std::uint32_t vertex) const { return m_stopOfPlace[m_numbers[vertex]] != kNone; }

    void Run()
    {
        if (std::ranges::none_of(m_stops, &Stop::mayMove))
            return;
        FindMeetings();
        JoinCrumbs();
        FindWays();
        const std::vector<Vector> starts = m_places.vertices;
        for (const Sight& sight : {kWaves, kTeeth})
            for (int round = 0; round < sight.rounds; ++round)
                for (const Stop& stop : m_stops)
                    if (stop.mayMove && HasWays(stop))
                        Move(stop, starts[stop.place], sight);
        for (std::size_t i = 0; i < m_numbers.size(); ++i)
            m_surface.vertices[i] = m_places.vertices[m_numbers[i]];
    }

private:
    /// Of a border, which has the surface's first kind there to its left.
    struct Stop
    {
        std::uint32_t place;
        Vector normal;
        bool mayMove = true;
        int count = 0;                                   ///< of ways, and one where the surface ends
        std::array<std::uint32_t, 2> ways{kNone, kNone}; ///< to the stops before and after it
        std::vector<const Dual::Triangle*> triangles{};
    };

    /// A side of a triangle at a stop.
    struct Side
    {
        std::array<std::uint32_t, 2> places;
        std::uint32_t triangle;
        bool isReversed;
    };

    /// How far along a border one looks to find where a stop belongs. Lengths are in nail distances.
    struct Sight
    {
        int rounds;
        float arm;     ///< between places so far before and after it, a stop is to lie straight
        int armStops;  ///< at most
        float nearby;  ///< there the border has to turn the other way, too
        float balance; ///< the larger, the more of that it takes
    };
    static constexpr Sight kWaves{5, 2.5f, 100, 6.75f, 2};
    static constexpr Sight kTeeth{10, 1.5f, 1, 4, 1};

    static bool HasWays(const Stop& stop)
    {
        return stop.count == 2 && std::ranges::find(stop.ways, kNone) == stop.ways.end();
    }
    const Vector& GetPlace(const Stop& stop) const { return m_places.vertices[stop.place]; }

    bool MayBeOnBorder(std::uint32_t vertex) const
    {
        return m_surface.known.empty() || m_surface.known[vertex].isOnEdge;
    }
    std::uint32_t FindPlace(std::uint32_t vertex)
    {
        const Vector& place = m_surface.vertices[vertex];
        if (MayBeOnBorder(vertex))
            return m_places.Find(place, place);
        m_places.vertices.push_back(place);
        return static_cast<std::uint32_t>(m_places.vertices.size()) - 1;
    }

    /// Finds the vertices where kinds meet, and which of them may move. Those at edges stay, those where other pieces
    /// of the surface go on, and those beside colours that say more than which tool has left them: nothing that warns
    /// may shrink.
    void FindStops()
    {
        constexpr float kSmooth = 0.7f;
        struct Fan
        {
            Dual::SurfaceKind kind = Dual::kHidden;
            Vector normal;
            bool isMixed = false;
            bool mayMove = true;
            std::uint64_t gap = 0; // none where the squares of neighbours' numbers cancel each other out
        };
        std::vector<Fan> fans(m_places.vertices.size());
        for (const Dual::Triangle& triangle : m_surface.triangles)
            for (int i = 0; i < 3; ++i)
            {
                const std::uint32_t corner = triangle.corners[i];
                if (!MayBeOnBorder(corner))
                    continue;
                const std::uint64_t next = m_numbers[triangle.corners[(i + 1) % 3]];
                const std::uint64_t last = m_numbers[triangle.corners[(i + 2) % 3]];
                const Vector& normal = m_surface.known.empty() ? triangle.normal : m_surface.known[corner].normal;
                Fan& fan = fans[m_numbers[corner]];
                if (fan.kind == Dual::kHidden)
                    std::tie(fan.kind, fan.normal) = std::tie(triangle.kind, normal);
                fan.isMixed |= triangle.kind != fan.kind;
                fan.mayMove &= (triangle.kind & kOfFace) && Dot(normal, fan.normal) > kSmooth;
                fan.gap += next * next - last * last;
            }
        m_stopOfPlace.resize(fans.size(), kNone);
        for (const Fan& fan : fans)
            m_isEnd.push_back(fan.gap != 0);
        for (std::uint32_t i = 0; i < fans.size(); ++i)
            if (fans[i].isMixed)
            {
                m_stopOfPlace[i] = static_cast<std::uint32_t>(m_stops.size());
                m_stops.push_back({i, fans[i].normal, fans[i].mayMove && fans[i].gap == 0, fans[i].gap != 0});
                if (fans[i].mayMove && fans[i].gap != 0)
                    m_ends.push_back(m_places.vertices[i]);
            }
    }

    /// Finds the triangles that meet at the stops.
    void FindMeetings()
    {
        std::vector<Side> sides;
        for (Dual::Triangle& triangle : m_surface.triangles)
        {
            const auto getPlace = [&](int corner) { return m_numbers[triangle.corners[corner % 3]]; };
            const auto number = static_cast<std::uint32_t>(m_triangles.size());
            for (int corner = 0; corner < 3; ++corner)
                if (const std::uint32_t stop = m_stopOfPlace[getPlace(corner)]; stop != kNone)
                {
                    m_stops[stop].triangles.push_back(&triangle);
                    m_triangles.resize(number + 1, &triangle);
                }
            for (int corner = 0; corner < 3 && m_triangles.size() > number; ++corner)
                if (const auto [first, last] = std::minmax({getPlace(corner), getPlace(corner + 1)}); first != last)
                    sides.push_back({{first, last}, number, first != getPlace(corner)});
        }
        std::ranges::sort(sides, {}, [](const Side& side) { return std::pair(side.places, side.triangle); });
        for (std::size_t i = 0; i < sides.size(); ++i)
        {
            const std::size_t first = i;
            if (i + 1 < sides.size() && sides[i].places == sides[i + 1].places)
                ++i;
            m_meetings.push_back({sides[first], sides[i]});
        }
    }

    /// Whether both triangles may lie in one smooth face. Normals of corners, where they are known, tell edges better.
    bool AreInFace(const Side& a, const Side& b) const
    {
        const bool isKnown = !m_surface.known.empty();
        const float leastCosine = isKnown ? 0.97f : 0.8f;
        const auto getNormal = [&](const Side& side, std::uint32_t place)
        {
            const Dual::Triangle& triangle = *m_triangles[side.triangle];
            const auto isThere = [&](std::uint32_t corner) { return m_numbers[corner] == place; };
            return isKnown ? m_surface.known[*std::ranges::find_if(triangle.corners, isThere)].normal : triangle.normal;
        };
        const auto isSmooth = [&](std::uint32_t place)
        { return Dot(getNormal(a, place), getNormal(b, place)) >= leastCosine; };
        return (m_triangles[a.triangle]->kind & m_triangles[b.triangle]->kind & kOfFace) &&
               std::ranges::all_of(a.places, isSmooth);
    }

    /// Removes crumbs: where a few nails of another tool lie in a smooth face, they get its colour, also at an edge.
    /// Dots and dimples, which bend more than the face around them, keep theirs.
    void JoinCrumbs()
    {
        constexpr float kLargest = 10;        // nails
        constexpr float kLeastLevel = 0.994f; // so long all normals along its border are, beside those around it
        constexpr float kHighest = 3;         // of walls between upright nails, which only see how wide these are
        constexpr float kNeck = 0.3f;         // nail distances: no more than a crumb goes on beyond so short a side
        constexpr float kTip = 10;            // squares of such a side at a seam: less may be the tip of a large patch
        constexpr float kEndless = std::numeric_limits<float>::infinity();
        struct Patch
        {
            float area = 0;           // endless where it goes on elsewhere
            float neck = 0;           // longest side where the surface ends
            float inFace = 0;         // length of its border in a face, less that along edges
            float largest = 0;        // area of one beside it
            Dual::SurfaceKind kind{}; // there
            Vector inside{};          // all normals along its border
            Vector around{};
        };
        const auto getLength = [&](const Side& side)
        { return Length(m_places.vertices[side.places[1]] - m_places.vertices[side.places[0]]); };
        std::vector<Patch> patches(m_triangles.size());
        qdvDsu firsts(patches.size()); // triangles of a patch
        std::vector<float> areas;
        for (const Dual::Triangle* const triangle : m_triangles)
        {
            const auto getHeight = [&](std::uint32_t corner) { return m_surface.vertices[corner].z; };
            const auto [low, high] = std::ranges::minmax(triangle->corners | std::views::transform(getHeight));
            const float height = m_surface.known.empty() ? 0 : (high - low) / m_precision;
            areas.push_back(Length(GetCross(*triangle)) / 2 / std::max(1.0f, height / kHighest));
        }
        for (const auto& [a, b] : m_meetings)
        {
            if (a.triangle != b.triangle && m_triangles[a.triangle]->kind == m_triangles[b.triangle]->kind)
                firsts.Unite(a.triangle, b.triangle);
            else if (a.triangle == b.triangle && getLength(a) > kNeck * m_precision)
                areas[a.triangle] = kEndless;
        }
        for (std::uint32_t i = 0; i < areas.size(); ++i)
            patches[firsts.Find(i)].area += areas[i];
        for (const auto& [a, b] : m_meetings)
        {
            if (a.triangle == b.triangle && (m_isEnd[a.places[0]] || m_isEnd[a.places[1]]))
            {
                float& neck = patches[firsts.Find(a.triangle)].neck;
                neck = std::max(neck, getLength(a));
            }
            if (firsts.Find(a.triangle) == firsts.Find(b.triangle))
                continue;
            const bool areInFace = AreInFace(a, b);
            const float length = getLength(a);
            for (const auto& [own, beyond] : {std::pair(a.triangle, b.triangle), {b.triangle, a.triangle}})
            {
                Patch& patch = patches[firsts.Find(own)];
                const Patch& other = patches[firsts.Find(beyond)];
                patch.inFace += areInFace ? length : -length;
                if (!areInFace)
                    continue;
                patch.inside += m_triangles[own]->normal;
                patch.around += m_triangles[beyond]->normal;
                if (patch.largest < other.area)
                    std::tie(patch.largest, patch.kind) = std::tie(other.area, m_triangles[beyond]->kind);
            }
        }
        for (std::uint32_t i = 0; i < m_triangles.size(); ++i)
        {
            const Patch& patch = patches[firsts.Find(i)];
            const float nails = patch.area / (m_precision * m_precision);
            const bool isLevel = patch.inFace > 0 && Length(patch.inside) > kLeastLevel * Length(patch.around);
            const bool mayBeTip = patch.area < kTip * patch.neck * patch.neck;
            if (patch.largest > 0 && !mayBeTip && nails < kLargest && isLevel)
                m_triangles[i]->kind = patch.kind;
        }
    }

    void FindWays()
    {
        for (const auto& [a, b] : m_meetings)
        {
            const Dual::SurfaceKind kind = m_triangles[a.triangle]->kind;
            const Dual::SurfaceKind other = m_triangles[b.triangle]->kind;
            if (kind == other)
                continue;
            const std::array stops{m_stopOfPlace[a.places[0]], m_stopOfPlace[a.places[1]]};
            const bool isReversed = (kind < other ? a : b).isReversed;
            for (const int end : {0, 1})
                if (stops[end] != kNone)
                {
                    m_stops[stops[end]].ways[end == isReversed] = stops[1 - end];
                    ++m_stops[stops[end]].count;
                }
        }
    }

    /// The way from a stop to the straight line between the border before and after it, and how long that way is in the
    /// face: negative to the right. Kinds are numbered as they come, so left and right may change places. That changes
    /// the sign, and nothing else in the result. Where the border ends nearby, the line is shorter on both sides.
    std::pair<Vector, float> FindTurn(const Stop& stop, const Sight& sight, float share = 1) const
    {
        constexpr float kEven = 0.01f;
        if (!HasWays(stop))
            return {};
        std::array<Vector, 2> ways;
        float missing = 0; // in the longer arm, whichever side that is
        for (const int side : {0, 1})
        {
            const Stop* last = &stop;
            float left = share * sight.arm * m_precision;
            for (int i = 0; i < sight.armStops && left > 0 && HasWays(*last); ++i)
            {
                const Stop& next = m_stops[last->ways[side]];
                const Vector way = GetPlace(next) - GetPlace(*last);
                const float length = Length(way);
                ways[side] += way * std::min(left / length, 1.0f);
                left -= length;
                last = &next;
            }
            missing = std::max(missing, left / (sight.arm * m_precision));
        }
        if (sight.armStops > 1 && missing > kEven * share)
            return FindTurn(stop, sight, share - missing);
        const Vector line = Normalized(ways[1] - ways[0]);
        const Vector middle = (ways[0] + ways[1]) / 2;
        const Vector turn = middle - line * Dot(line, middle);
        return {turn, Dot(Cross(line, turn), stop.normal)};
    }

    /// Moves a stop onto an even line, but only where the border also turns the other way nearby. Other corners and
    /// arcs belong to the part.
    void Move(const Stop& stop, const Vector& start, const Sight& sight)
    {
        constexpr float kAbove = 0.1f; // the faces around it
        const auto isStraight = [&](std::uint32_t next)
        { return Length(GetPlace(m_stops[next]) - GetPlace(stop)) > sight.nearby * m_precision; };
        if (std::ranges::any_of(stop.ways, isStraight))
            return;
        const auto [way, turn] = FindTurn(stop, sight);
        std::array<float, 2> sums{};
        std::array<float, 2> sizes{};
        for (const int side : {0, 1})
        {
            const Stop* last = &stop;
            for (float length = 0; HasWays(*last);)
            {
                const Stop& next = m_stops[last->ways[side]];
                if (&next == &stop)
                    break; // the whole border is nearby
                length += Length(GetPlace(next) - GetPlace(*last));
                if (length > sight.nearby * m_precision)
                    break;
                const float other = FindTurn(next, sight).second;
                sums[side] += other;
                sizes[side] += std::abs(other);
                last = &next;
            }
        }
        const float sum = sums[0] + sums[1] + turn;
        const float all = sizes[0] + sizes[1] + std::abs(turn);
        if (all == 0)
            return;
        Vector& place = m_places.vertices[stop.place];
        const Vector last = place;
        place += way * std::clamp(1 - sight.balance * std::abs(sum) / all, 0.0f, 0.5f);
        const auto fits = [&, shift = place - start](const Dual::Triangle* triangle)
        { return std::abs(Dot(shift, triangle->normal)) < kAbove * m_precision && IsOpen(*triangle); };
        if (!std::ranges::all_of(stop.triangles, fits))
            place = last;
    }

    /// The normal of a triangle, twice as long as its area.
    Vector GetCross(const Dual::Triangle& triangle) const
    {
        const auto getPlace = [&](int i) { return m_places.vertices[m_numbers[triangle.corners[i]]]; };
        return Cross(getPlace(1) - getPlace(0), getPlace(2) - getPlace(0));
    }

    /// Whether a triangle has an area, and looks where its surface does.
    bool IsOpen(const Dual::Triangle& triangle) const
    {
        constexpr float kLeast = 1e-3f; // of a nail's share
        constexpr float kLeastCosine = 0.3f;
        const Vector cross = GetCross(triangle);
        return Dot(cross, triangle.normal) > std::max(kLeastCosine * Length(cross), kLeast * m_precision * m_precision);
    }

    Dual::Surface& m_surface;
    float m_precision;
    VertexNumbers<Vector> m_places;       ///< of vertices, which may differ in more than that
    std::vector<std::uint32_t> m_numbers; ///< of the vertices' places
    std::vector<std::uint32_t> m_stopOfPlace;
    std::vector<bool> m_isEnd; ///< of places: whether the surface ends there
    std::vector<Stop> m_stops;
    std::vector<Vector> m_ends;
    std::vector<Dual::Triangle*> m_triangles;    ///< at stops
    std::vector<std::array<Side, 2>> m_meetings; ///< of these; one whose neighbour isn't known meets itself
};

/// Whether a place is so near to the end of a border that it helps to tell where that end belongs.
bool IsNear(const Vector& place, std::span<const Vector> ends, float precision)
{
    constexpr float kReach = 12; // nail distances
    return std::ranges::any_of(ends, [&](const Vector& end) { return Length(place - end) < kReach * precision; });
}

template <class Condition> // of a corner
void AddTriangles(const Dual::Surface& surface, const Condition& isWanted, Dual::Surface& part)
{
    for (const auto& [corners, normal, kind] : surface.triangles)
        if (std::ranges::any_of(corners, isWanted))
        {
            const auto first = static_cast<std::uint32_t>(part.vertices.size());
            part.triangles.push_back({{first, first + 1, first + 2}, normal, kind});
            for (const std::uint32_t corner : corners)
                part.vertices.push_back(surface.vertices[corner]);
        }
}
} // namespace

void SmoothBorders(Dual::Surface& surface, float precision, const Moves& moves)
{
    for (const auto& [from, to] : moves)
        std::ranges::replace(surface.vertices, from, to);
    BorderSmoother(surface, precision).Run();
}

BorderMargin SmoothInnerBorders(Dual::Surface& piece, const geom::TAlignedBox3<float>& box, float precision)
{
    constexpr float kSide = -1.1f; // nail distances: there, pieces share corners
    const auto inside = box.Grown({kSide * precision, kSide * precision, 0});
    BorderSmoother smoother(piece, precision);
    BorderMargin margin{smoother.GetEnds(), {}};
    const auto isWanted = [&](std::uint32_t corner)
    {
        const Vector& place = piece.vertices[corner];
        return !inside.Contains(place) || (IsNear(place, margin.ends, precision) && smoother.IsStop(corner));
    };
    if (piece.known.empty() || !margin.ends.empty()) // else no border that ends here is only known beyond
        AddTriangles(piece, isWanted, margin.surface);
    if (margin.ends.empty())
        smoother.Run();
    return margin;
}

Moves FindMovesOfEnds(const BorderMargin& piece, std::span<const BorderMargin* const> around, float precision)
{
    Moves moves;
    for (const BorderMargin* const margin : around)
        for (const Vector& end : margin->ends)
        {
            if (std::ranges::find(piece.surface.vertices, end) == piece.surface.vertices.end())
                continue;
            Dual::Surface surface;
            for (const BorderMargin* const other : around)
            {
                const auto isNear = [&](std::uint32_t corner) {
                    return IsNear(other->surface.vertices[corner], {&end, 1}, precision);
                };
                AddTriangles(other->surface, isNear, surface);
            }
            const auto i = std::ranges::find(surface.vertices, end) - surface.vertices.begin();
            SmoothBorders(surface, precision);
            if (surface.vertices[i] != end)
                moves.push_back({end, surface.vertices[i]});
        }
    return moves;
}
} // namespace Verifier
