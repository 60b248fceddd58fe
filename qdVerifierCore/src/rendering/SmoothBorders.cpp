#include "qdVerifierCore/src/rendering/SmoothBorders.h"

#include "qdVerifierCore/src/rendering/VertexNumbers.h"

#include <algorithm>
#include <array>
#include <cmath>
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
        for (std::uint32_t i = 0; i < surface.vertices.size(); ++i)
            m_numbers.push_back(FindPlace(i));
    }

    void Run()
    {
        FindStops();
        if (std::ranges::none_of(m_stops, &Stop::mayMove))
            return;
        FindWays();
        constexpr int kRounds = 10;
        const std::vector<Vector> starts = m_places.vertices;
        for (int round = 0; round < kRounds; ++round)
            for (const Stop& stop : m_stops)
                if (stop.mayMove && HasWays(stop))
                    Move(stop, starts[stop.place]);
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
        int count = 0;                                   ///< of ways
        std::array<std::uint32_t, 2> ways{kNone, kNone}; ///< to the stops before and after it
        std::vector<std::uint32_t> triangles{};
    };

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

    /// Where kinds meet. They stay where they are at edges, and where other pieces of the surface go on.
    void FindStops()
    {
        constexpr float kSmooth = 0.7f;
        struct Fan
        {
            Dual::SurfaceKind kind = Dual::kHidden;
            Vector normal;
            bool isSmooth = true;
            bool isMixed = false;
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
                fan.isSmooth &= Dot(normal, fan.normal) > kSmooth;
                fan.gap += next * next - last * last;
            }
        m_stopOfPlace.resize(fans.size(), kNone);
        for (std::uint32_t i = 0; i < fans.size(); ++i)
            if (fans[i].isMixed)
            {
                m_stopOfPlace[i] = static_cast<std::uint32_t>(m_stops.size());
                m_stops.push_back({i, fans[i].normal, fans[i].isSmooth && fans[i].gap == 0});
            }
    }

    void FindWays()
    {
        struct Side
        {
            std::array<std::uint32_t, 2> stops;
            Dual::SurfaceKind kind;
            bool isReversed;
        };
        std::vector<Side> sides;
        for (std::uint32_t i = 0; i < m_surface.triangles.size(); ++i)
        {
            const auto& [corners, _, kind] = m_surface.triangles[i];
            std::array<std::uint32_t, 3> stops;
            std::ranges::transform(
                corners, stops.begin(), [this](std::uint32_t corner) { return m_stopOfPlace[m_numbers[corner]]; });
            for (int corner = 0; corner < 3; ++corner)
            {
                const std::uint32_t from = stops[corner];
                const std::uint32_t to = stops[(corner + 1) % 3];
                if (from != kNone)
                    m_stops[from].triangles.push_back(i);
                if (from != kNone && to != kNone)
                    sides.push_back({{std::min(from, to), std::max(from, to)}, kind, to < from});
            }
        }
        std::ranges::sort(sides, {}, [](const Side& side) { return std::pair(side.stops, side.kind); });
        for (std::size_t i = 1; i < sides.size(); ++i)
            if (const auto& [stops, kind, isReversed] = sides[i - 1]; stops == sides[i].stops && kind != sides[i].kind)
                for (const int end : {0, 1})
                {
                    Stop& stop = m_stops[stops[end]];
                    stop.ways[end == isReversed] = stops[1 - end];
                    ++stop.count;
                }
    }

    /// The way from a stop to the straight line past it, and its length, which is negative to the right.
    std::pair<Vector, float> FindTurn(const Stop& stop) const
    {
        constexpr float kNear = 1.5f; // in nail distances
        if (!HasWays(stop))
            return {};
        std::array<Vector, 2> ways;
        for (const int side : {0, 1})
        {
            ways[side] = GetPlace(m_stops[stop.ways[side]]) - GetPlace(stop);
            ways[side] *= std::min(kNear * m_precision / Length(ways[side]), 1.0f);
        }
        const Vector line = Normalized(ways[1] - ways[0]);
        const Vector turn = ways[0] - line * Dot(line, ways[0]);
        return {turn, std::copysign(Length(turn), Dot(Cross(line, turn), stop.normal))};
    }

    /// Only where it also turns the other way nearby: corners and arcs are the part's own.
    void Move(const Stop& stop, const Vector& start)
    {
        constexpr float kNearby = 4; // in nail distances
        constexpr float kFarthest = 1;
        constexpr float kAbove = 0.1f; // the faces around it
        const auto isStraight = [&](std::uint32_t next)
        { return Length(GetPlace(m_stops[next]) - GetPlace(stop)) > kNearby * m_precision; };
        if (std::ranges::any_of(stop.ways, isStraight))
            return;
        const auto [way, turn] = FindTurn(stop);
        float sum = turn;
        float all = std::abs(turn);
        for (const int side : {0, 1})
        {
            const Stop* last = &stop;
            for (float length = 0; HasWays(*last);)
            {
                const Stop& next = m_stops[last->ways[side]];
                length += Length(GetPlace(next) - GetPlace(*last));
                if (length > kNearby * m_precision)
                    break;
                const float other = FindTurn(next).second;
                sum += other;
                all += std::abs(other);
                last = &next;
            }
        }
        if (all == 0)
            return;
        Vector& place = m_places.vertices[stop.place];
        const Vector last = place;
        place += way * std::min(1 - std::abs(sum) / all, 0.5f);
        if (const float length = Length(place - start); length > kFarthest * m_precision)
            place = start + (place - start) * (kFarthest * m_precision / length);
        const auto fits = [&, shift = place - start](std::uint32_t i)
        {
            const Dual::Triangle& triangle = m_surface.triangles[i];
            return std::abs(Dot(shift, triangle.normal)) < kAbove * m_precision && IsOpen(triangle);
        };
        if (!std::ranges::all_of(stop.triangles, fits))
            place = last;
    }

    /// Whether a triangle has an area, and looks where its surface does.
    bool IsOpen(const Dual::Triangle& triangle) const
    {
        constexpr float kLeast = 1e-3f; // of a nail's share
        constexpr float kLeastCosine = 0.3f;
        const auto getPlace = [&](int i) { return m_places.vertices[m_numbers[triangle.corners[i]]]; };
        const Vector cross = Cross(getPlace(1) - getPlace(0), getPlace(2) - getPlace(0));
        return Dot(cross, triangle.normal) > std::max(kLeastCosine * Length(cross), kLeast * m_precision * m_precision);
    }

    Dual::Surface& m_surface;
    float m_precision;
    VertexNumbers<Vector> m_places;       ///< of vertices, which may differ in more than that
    std::vector<std::uint32_t> m_numbers; ///< of the vertices' places
    std::vector<std::uint32_t> m_stopOfPlace;
    std::vector<Stop> m_stops;
};
} // namespace

void SmoothBorders(Dual::Surface& surface, float precision)
{
    const auto isOther = [&](const Dual::Triangle& each) { return each.kind != surface.triangles[0].kind; };
    if (std::ranges::any_of(surface.triangles, isOther))
        BorderSmoother(surface, precision).Run();
}
} // namespace Verifier
