/*
 * Keeps a binary tree of hulls in one array and searches it for the directions that nearby
 * triangles share. `GetHull` makes the leaves, and `Unite` fills a parent from its two children,
 * both when the tree is built and when `Change` replaces a leaf. `Look` uses the parents to pass
 * over whole branches.
 */
#include "qdVerifierCore/src/triangulation/reduction/TriangleFinder.h"

#include <algorithm>

namespace Verifier::Dual
{
TriangleFinder::Hull TriangleFinder::GetHull(
    std::span<const Vector> vertices, const std::array<std::uint32_t, 3>& corners)
{
    const auto& [a, b, c] = corners;
    Hull hull{{}, 0};
    for (const std::uint32_t corner : corners)
        hull.box.Extend(vertices[corner]);
    const Vector normal = Cross(vertices[b] - vertices[a], vertices[c] - vertices[a]);
    for (int side = 0; side < 4; ++side)
    {
        // Bits `side` and `7 - side` stand for opposite directions. The normal (1, 0, 0) sets bits
        // 1, 3, 5 and 7, which is 0xAA; a zero normal sets none.
        const float rise = Dot(normal, Vector(side & 1 ? 1.0f : -1.0f, side & 2 ? 1.0f : -1.0f, 1));
        hull.sides |= static_cast<Sides>(rise > 0) << side | static_cast<Sides>(rise < 0) << (7 - side);
    }
    return hull;
}

TriangleFinder::TriangleFinder(std::vector<std::uint32_t> triangles, const std::function<Hull(std::uint32_t)>& getHull)
    : m_triangles(std::move(triangles)), m_hulls(m_triangles.size())
{
    m_hulls.reserve(2 * m_triangles.size());
    for (const std::uint32_t triangle : m_triangles)
        m_hulls.push_back(getHull(triangle));
    // Goes down to the root at 1, so that children are ready before their parent.
    for (std::size_t node = m_triangles.size(); node-- > 1;)
        Unite(node);
}

void TriangleFinder::Change(std::uint32_t triangle, const Hull& hull)
{
    // The triangle must be one of those given to the constructor, as a miss isn't noticed here.
    std::size_t node = m_triangles.size() + (std::ranges::lower_bound(m_triangles, triangle) - m_triangles.begin());
    m_hulls[node] = hull;
    // Once a parent stays equal, those above it do too.
    while ((node /= 2) > 0 && Unite(node))
        ;
}

void TriangleFinder::Look(Hull& around) const
{
    WalkThrough(
        [&](std::size_t node)
        {
            if (!m_hulls[node].box.Overlaps(around.box))
                return Step::Pass;
            const Sides left = around.sides & m_hulls[node].sides;
            if (left == around.sides)
                return Step::Pass;
            if (node < m_triangles.size())
                return Step::Enter;
            around.sides = left;
            return left == 0 ? Step::Stop : Step::Pass;
        });
}

bool TriangleFinder::Unite(std::size_t node)
{
    Hull hull = m_hulls[2 * node];
    hull.Add(m_hulls[2 * node + 1]);
    return std::exchange(m_hulls[node], hull) != hull;
}
} // namespace Verifier::Dual
