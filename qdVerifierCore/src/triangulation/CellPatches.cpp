#include "qdVerifierCore/src/triangulation/CellPatches.h"

#include "qdVerifierCore/src/triangulation/CellEdges.h"

#include <algorithm>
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
/// around material is better. Walls and gaps end on the face where another plane cuts them off, and otherwise only if
/// nothing else is possible.
class LineCosts
{
public:
    LineCosts(const std::vector<FacePoint>& ring, const Vector2& low, const Vector2& high)
        : m_ring(ring), m_low(low), m_size(high - low)
    {
    }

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
        const auto isEnd = [&](const FacePoint& c)
        {
            const float depth = Dot(c.normal, isAroundAir ? a.position - c.position : c.position - a.position);
            return FindCorner(a, c) && FindCorner(c, b) && depth > kMargin * std::min(m_size.x, m_size.y);
        };
        if (turn > 1 && std::ranges::any_of(m_ring, isEnd))
            return 2 + (isAroundAir ? 2 * kAroundAir : 0);
        const float length = std::max(Length(way), std::numeric_limits<float>::min());
        return turn * turn + (std::abs(Dot(a.normal, way)) + std::abs(Dot(b.normal, way))) / (2 * length);
    }

private:
    static constexpr float kMargin = 0.01f; ///< of the face

    /// Where the planes at both points meet, if they do on the face.
    std::optional<Vector2> FindCorner(const FacePoint& a, const FacePoint& b) const
    {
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
    const int next = (normalAxis + 1) % 3;
    const int last = (normalAxis + 2) % 3;
    std::vector<CrossingCorner> ring;
    const auto addEdge = [&](int axis, const Place& edge, int place, bool isUpwards)
    {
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

std::vector<std::vector<CrossingCorner>> FindPatches(const BlockCrossings& crossings, const Place& cell)
{
    std::vector<std::vector<CrossingCorner>> patches;
    for (const CellEdge& edge : kCellEdges)
        for (auto i = crossings.FindCrossing(edge.axis, cell + edge.offset); i != Crossing::kNone;
             i = crossings.GetCrossings()[i].next)
            patches.push_back({{i, edge.quadrant}});

    const auto findPatch = [&patches](std::uint32_t crossing)
    {
        return std::ranges::find_if(patches, [crossing](const auto& patch)
            { return std::ranges::find(patch, crossing, &CrossingCorner::crossing) != patch.end(); });
    };
    for (int axis = 0; axis < 3; ++axis)
        for (const Place& face : {cell, GetNext(cell, axis)})
            for (const auto& [a, b] : FindFaceLines(crossings, axis, face))
            {
                const auto [first, second] = std::minmax({findPatch(a.crossing), findPatch(b.crossing)});
                if (first == second)
                    continue;
                first->insert(first->end(), second->begin(), second->end());
                patches.erase(second);
            }
    return patches;
}
} // namespace Verifier::Dual
