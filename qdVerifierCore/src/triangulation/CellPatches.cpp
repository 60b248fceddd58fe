#include "qdVerifierCore/src/triangulation/CellPatches.h"

#include "qdVerifierCore/src/triangulation/CellEdges.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace Verifier::Dual
{
namespace
{
/// Where the surface leaves a face of a cell, and its normal in that face.
struct FacePoint
{
    Vector position;
    Vector normal;
};

/// How much the surface has to turn on a line from one point to another. A single sharp turn costs more than two small
/// ones, so thin walls stand on their ground and thin gaps are open at their ends. Where nothing else decides, the
/// material is on the inside of a turn: parts that touch at an edge are separate.
float GetCost(const FacePoint& a, const FacePoint& b)
{
    const float turn = 1 - Dot(a.normal, b.normal);
    const Vector line = Normalized(b.position - a.position);
    const float atA = Dot(a.normal, line);
    const float atB = -Dot(b.normal, line);
    constexpr float kAroundAir = 0.25f; // outweighs the differences between places where edges touch
    return turn * turn + (std::abs(atA) + std::abs(atB)) / 2 + kAroundAir * std::max(0.0f, atA + atB);
}

/// Joins the corners of a ring two by two.
///
/// The first corner of a stretch goes with one that leaves an even number between them. What lies between them and what
/// lies behind are stretches again, so the best way is known for all short ones before the long ones need it.
class RingPairing
{
public:
    explicit RingPairing(const std::vector<FacePoint>& ring) : m_side(ring.size() + 1), m_best(m_side * m_side)
    {
        for (std::size_t size = 2; size <= ring.size(); size += 2)
            for (std::size_t first = 0; first + size <= ring.size(); ++first)
                for (std::size_t partner = first + 1; partner < first + size; partner += 2)
                {
                    const float cost = GetCost(ring[first], ring[partner]) + GetBest(first + 1, partner).cost +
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
    std::vector<FacePoint> points;
    for (const auto& [index, place] : ring)
    {
        const Crossing& crossing = crossings.GetCrossings()[index];
        points.push_back({crossing.position, crossing.normal});
        points.back().normal[normalAxis] = 0;
        points.back().normal = Normalized(points.back().normal);
    }
    std::vector<FaceLine> lines;
    RingPairing(points).ForEachPair([&](std::size_t a, std::size_t b) { lines.push_back({ring[a], ring[b]}); });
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
