#include "qdVerifierCore/src/triangulation/blocks/SimplifyBlock.h"

#include "foundation/float_mask_scope.h"

#include <cmath>
#include <numeric>

namespace Verifier::Dual
{
namespace
{
class Simplifier
{
public:
    Simplifier(std::span<const Vector> vertices, std::span<const Vector> turns, std::uint32_t first, std::uint32_t end,
        std::span<Triangle* const> triangles, const SurfaceTolerance& tolerance, std::span<char> areOfThinParts,
        std::uint32_t endOfTargets)
        : m_vertices(vertices),
          m_turns(turns),
          m_first(first),
          m_fans(vertices, first, std::max(end, endOfTargets), triangles),
          m_tolerance(tolerance),
          m_areOfThinParts(areOfThinParts),
          m_isWaiting(end - first, true),
          m_waiting(end - first)
    {
        if (tolerance.keepsApart)
            FindFolds(triangles);
    }

    /// Removes vertices in rounds. What has just changed waits for the next one, so that no vertex gets many triangles.
    void Run()
    {
        std::iota(m_waiting.begin(), m_waiting.end(), m_first);
        while (!m_waiting.empty())
        {
            const std::vector<std::uint32_t> round = std::exchange(m_waiting, {});
            for (const std::uint32_t vertex : round)
                m_isWaiting[vertex - m_first] = false;
            for (const std::uint32_t vertex : round)
                if (!m_isWaiting[vertex - m_first])
                    Visit(vertex);
        }
    }

private:
    static constexpr float kOfTurns = 0.9f; ///< longer ones lead across a strip

    /// Marks the vertices of triangles that look away from their surface. There the surface is folded, and runs closely
    /// above itself.
    void FindFolds(std::span<Triangle* const> triangles)
    {
        constexpr float kAway = -0.5f; // the cosine of the angle between them
        for (const Triangle* const triangle : triangles)
        {
            const auto& [a, b, c] = triangle->corners;
            const Vector cross = Cross(m_vertices[b] - m_vertices[a], m_vertices[c] - m_vertices[a]);
            if (Dot(cross, triangle->normal) < kAway * Length(cross))
                for (const std::uint32_t vertex : triangle->corners)
                    if (m_fans.Knows(vertex))
                        m_areOfThinParts[vertex] = true;
        }
    }

    bool Turns(std::uint32_t vertex) const { return !m_turns.empty() && m_turns[vertex] != Vector(); }

    /// Removes a vertex, if it can be done.
    void Visit(std::uint32_t vertex)
    {
        constexpr std::size_t kLargestFan = 16;
        m_fans.Get(vertex, m_fan);
        if (m_fan.empty() || m_fan.size() > kLargestFan)
            return;
        for (Leaf& leaf : m_fan)
            leaf.tolerance = GetTolerance(leaf);
        m_strip = Turns(vertex) && Length(m_turns[vertex]) > kOfTurns ? m_turns[vertex] : Vector();
        m_isNearTurn = std::ranges::any_of(m_fan, [this](const Leaf& leaf) { return Turns(leaf.next); });
        const KindBorder border(m_vertices[vertex], m_fan, m_tolerance.kinds);
        m_targets.clear();
        for (const Leaf& leaf : m_fan)
            if (m_fans.Knows(leaf.next) && border.Allows(leaf.next) && (!Turns(vertex) || Turns(leaf.next)))
                m_targets.push_back(leaf.next);
        while (true)
        {
            float best = 0;
            std::uint32_t target = SurfaceFans::kNone;
            for (const std::uint32_t each : m_targets)
                if (const float shape = GetWorstShape(vertex, each, best); shape > best)
                {
                    best = shape;
                    target = each;
                }
            if (best <= 0 || (best < kThinnest && best <= GetWorstShape(vertex, vertex)))
                return;
            if (m_fans.CanJoin(m_fan, target))
            {
                m_fans.Join(m_fan, target);
                LetNeighboursWait();
                return;
            }
            std::erase(m_targets, target);
        }
    }

    void LetNeighboursWait()
    {
        for (const Leaf& leaf : m_fan)
            if (leaf.next - m_first < m_isWaiting.size() && !std::exchange(m_isWaiting[leaf.next - m_first], true))
                m_waiting.push_back(leaf.next);
    }

    /// Returns the worst shape among the triangles that are left when a vertex moves to another one: 1 for half a
    /// square; 0 or less for a triangle without an area, or one that turns or strays too far. If it is less than
    /// `least`, it may be any such value.
    float GetWorstShape(std::uint32_t vertex, std::uint32_t target, float least = 0) const
    {
        const Vector& p = m_vertices[target];
        const Vector way = p - m_vertices[vertex];
        const auto strays = [](const Leaf& leaf, const Vector& line)
        { return std::abs(Dot(leaf.normal, line)) > leaf.tolerance; };
        if (std::abs(Dot(m_strip, way)) > m_tolerance.surface ||
            std::ranges::any_of(m_fan, [&](const Leaf& leaf) { return strays(leaf, way); }))
            return 0;
        float worst = 1;
        for (const Leaf& leaf : m_fan)
        {
            if (leaf.next == target || leaf.last == target)
                continue;
            const Vector a = leaf.nextPlace - p;
            const Vector b = leaf.lastPlace - p;
            if (strays(leaf, a) || strays(leaf, b))
                return 0;
            if (m_isNearTurn &&
                (IsLong(leaf.next, a) || IsLong(leaf.last, b) || IsLong(target, a) || IsLong(target, b)))
                return 0;
            const Vector c = b - a;
            const Vector cross = Cross(a, b);
            const float area = Dot(cross, leaf.normal);
            if (area * std::abs(area) < kLeastTurn * kLeastTurn * Dot(cross, cross))
                return 0;
            worst = std::min(worst, 2 * area / std::max({Dot(a, a), Dot(b, b), Dot(c, c)}));
            if (worst <= least)
                return 0;
        }
        return worst;
    }

    /// Whether a line from a vertex leads far across the bend of the surface there.
    bool IsLong(std::uint32_t vertex, const Vector& line) const
    {
        constexpr float kLongest = 32; // in tolerances
        return Turns(vertex) &&
               std::abs(Dot(m_turns[vertex], line)) > kLongest * m_tolerance.surface * Length(m_turns[vertex]);
    }

    float GetTolerance(const Leaf& leaf) const
    {
        constexpr float kNear = 0.01f;
        const bool isNear = m_tolerance.keepsApart && (m_areOfThinParts[leaf.next] || m_areOfThinParts[leaf.last]);
        return isNear ? kNear * m_tolerance.surface : m_tolerance.surface;
    }

    std::span<const Vector> m_vertices;
    std::span<const Vector> m_turns;
    std::uint32_t m_first;
    SurfaceFans m_fans;
    SurfaceTolerance m_tolerance;
    std::span<char> m_areOfThinParts; ///< vertices
    std::vector<char> m_isWaiting;
    std::vector<std::uint32_t> m_waiting; ///< to be visited
    Fan m_fan;                            ///< of the vertex that is visited
    Vector m_strip;                       ///< the way across the strip beside it, if there is one
    bool m_isNearTurn = false;            ///< so is one of its corners
    std::vector<std::uint32_t> m_targets; ///< where it may go
};
} // namespace

void SimplifyBlock(std::span<const Vector> vertices, std::span<const Vector> turns, std::uint32_t first,
    std::uint32_t end, std::span<Triangle* const> triangles, const SurfaceTolerance& tolerance,
    std::span<char> areOfThinParts, std::uint32_t endOfTargets)
{
    const misc::float_mask_scope nextToNothingIsMeant; // of triangles that hardly have an area
    Simplifier(vertices, turns, first, end, triangles, tolerance, areOfThinParts, endOfTargets).Run();
}
} // namespace Verifier::Dual
