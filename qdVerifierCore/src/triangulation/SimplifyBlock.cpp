#include "qdVerifierCore/src/triangulation/SimplifyBlock.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace Verifier::Dual
{
namespace
{
constexpr std::uint32_t kNone = 0xFFFFFFFF;
constexpr float kThinnest = 0.01f; ///< triangle, unless the ones before were thinner

class Simplifier
{
public:
    Simplifier(std::span<const Vector> vertices, std::uint32_t first, std::uint32_t end,
        const std::vector<Triangle*>& triangles, float tolerance)
        : m_vertices(vertices),
          m_first(first),
          m_triangles(triangles),
          m_tolerance(tolerance),
          m_firstCorners(end - first, kNone),
          m_nextCorners(3 * triangles.size()),
          m_isWaiting(end - first, true),
          m_waiting(end - first)
    {
        for (std::uint32_t triangle = 0; triangle < triangles.size(); ++triangle)
            for (int i = 0; i < 3; ++i)
                if (const std::uint32_t vertex = triangles[triangle]->corners[i]; IsOwn(vertex))
                    AddCorner(3 * triangle + i, vertex);
    }

    /// Goes in rounds: what has just changed has to wait for the next one, so that fans stay small.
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
    /// A triangle at a vertex, whose other corners follow each other.
    struct Leaf
    {
        std::uint32_t corner;
        std::uint32_t next;
        std::uint32_t last;
        Vector normal;
        Vector nextPlace;
        Vector lastPlace;
        float shape; ///< of what is left when the vertex goes to the next corner
    };

    bool IsOwn(std::uint32_t vertex) const { return vertex - m_first < m_firstCorners.size(); }

    void AddCorner(std::uint32_t corner, std::uint32_t vertex)
    {
        m_nextCorners[corner] = std::exchange(m_firstCorners[vertex - m_first], corner);
    }

    /// Calls `use(corner, next, last)` for the triangles at a vertex.
    template <class Use>
    void ForEachLeaf(std::uint32_t vertex, const Use& use) const
    {
        for (std::uint32_t i = m_firstCorners[vertex - m_first]; i != kNone; i = m_nextCorners[i])
            if (const Triangle& triangle = *m_triangles[i / 3]; !triangle.IsRemoved())
                use(i, triangle.corners[(i + 1) % 3], triangle.corners[(i + 2) % 3]);
    }

    /// Removes a vertex, if it can be done.
    void Visit(std::uint32_t vertex)
    {
        constexpr std::size_t kLargestFan = 16;
        m_fan.clear();
        ForEachLeaf(vertex,
            [this](std::uint32_t corner, std::uint32_t next, std::uint32_t last) {
                m_fan.push_back(
                    {corner, next, last, m_triangles[corner / 3]->normal, m_vertices[next], m_vertices[last], 0});
            });
        if (m_fan.empty() || m_fan.size() > kLargestFan)
            return;
        for (Leaf& leaf : m_fan)
            leaf.shape = IsOwn(leaf.next) ? GetWorstShape(vertex, leaf.next) : 0;
        while (true)
        {
            Leaf& best = *std::ranges::max_element(m_fan, {}, &Leaf::shape);
            if (best.shape <= 0 || (best.shape < kThinnest && best.shape <= GetWorstShape(vertex, vertex)))
                return;
            if (CanJoin(best.next))
            {
                Join(vertex, best.next);
                return;
            }
            best.shape = 0;
        }
    }

    /// Of the triangles that are left when a vertex goes where another one is: 1 is a half square, and 0 or less one
    /// without area, or that looks inside or strays from the surface.
    float GetWorstShape(std::uint32_t vertex, std::uint32_t target) const
    {
        const Vector& p = m_vertices[target];
        const Vector way = p - m_vertices[vertex];
        const auto strays = [this](const Leaf& leaf, const Vector& line)
        { return std::abs(Dot(leaf.normal, line)) > m_tolerance; };
        if (std::ranges::any_of(m_fan, [&](const Leaf& leaf) { return strays(leaf, way); }))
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
            const Vector c = b - a;
            worst = std::min(worst, 2 * Dot(Cross(a, b), leaf.normal) / std::max({Dot(a, a), Dot(b, b), Dot(c, c)}));
        }
        return worst;
    }

    /// Two vertices can become one if they have no neighbours in common but those of the edge between them.
    bool CanJoin(std::uint32_t target) const
    {
        std::size_t size = 0;
        std::size_t commonCount = 0;
        ForEachLeaf(target,
            [&](std::uint32_t, std::uint32_t next, std::uint32_t)
            {
                ++size;
                commonCount += std::ranges::find(m_fan, next, &Leaf::next) != m_fan.end();
            });
        const bool isTetrahedron = size == 3 && m_fan.size() == 3; // nothing would be left of it
        return commonCount == 2 && !isTetrahedron;
    }

    void Join(std::uint32_t vertex, std::uint32_t target)
    {
        for (const auto& [corner, next, last, normal, nextPlace, lastPlace, shape] : m_fan)
        {
            Triangle& triangle = *m_triangles[corner / 3];
            if (next == target || last == target)
                triangle.Remove();
            else
            {
                triangle.corners[corner % 3] = target;
                AddCorner(corner, target);
            }
            if (IsOwn(next) && !std::exchange(m_isWaiting[next - m_first], true))
                m_waiting.push_back(next);
        }
    }

    std::span<const Vector> m_vertices;
    std::uint32_t m_first;
    const std::vector<Triangle*>& m_triangles;
    float m_tolerance;
    std::vector<std::uint32_t> m_firstCorners; ///< of each vertex: three times the triangle, and which of its corners
    std::vector<std::uint32_t> m_nextCorners;
    std::vector<char> m_isWaiting;
    std::vector<std::uint32_t> m_waiting; ///< to be visited
    std::vector<Leaf> m_fan;              ///< of the vertex that is visited
};
} // namespace

void SimplifyBlock(std::span<const Vector> vertices, std::uint32_t first, std::uint32_t end,
    const std::vector<Triangle*>& triangles, float tolerance)
{
    Simplifier(vertices, first, end, triangles, tolerance).Run();
}
} // namespace Verifier::Dual
