#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"

#include <algorithm>
#include <span>
#include <utility>

namespace Verifier::Dual
{
constexpr float kThinnest = 0.01f; ///< the thinnest triangle that may be made, unless those before were thinner
constexpr float kLeastTurn = 0.6f; ///< the cosine of the largest angle by which a triangle may turn

/// How good the shape of a triangle is, by two of its sides and the length of their cross product: 1 for half a square,
/// 0 without an area.
inline float GetShape(const Vector& a, const Vector& b, float area)
{
    const Vector c = b - a;
    const float longest = std::max({Dot(a, a), Dot(b, b), Dot(c, c)});
    return longest > 0 ? 2 * area / longest : 0;
}

/// A triangle at a vertex. Its other two corners are `next` and `last`, counter-clockwise.
struct Leaf
{
    std::uint32_t corner; ///< three times the triangle, and which of its corners the vertex is
    std::uint32_t next;
    std::uint32_t last;
    SurfaceKind kind;
    Vector normal;
    Vector nextPlace;
    Vector lastPlace;
    float tolerance = 0; ///< so far its plane may stray; for the caller
};

/// All triangles at a vertex (its one-ring).
using Fan = std::vector<Leaf>;

/// Knows the triangles at each vertex of a surface while vertices are removed. A vertex is removed by moving it to a
/// neighbour.
class SurfaceFans
{
public:
    static constexpr std::uint32_t kNone = 0xFFFFFFFF;

    /// Knows the vertices from `first` to before `end`, and must have all triangles that have one of them.
    SurfaceFans(
        std::span<const Vector> vertices, std::uint32_t first, std::uint32_t end, std::span<Triangle* const> triangles)
        : m_vertices(vertices),
          m_first(first),
          m_triangles(triangles),
          m_firstCorners(end - first, kNone),
          m_links(3 * triangles.size())
    {
        for (std::uint32_t triangle = 0; triangle < triangles.size(); ++triangle)
            for (int i = 0; i < 3; ++i)
                if (const std::uint32_t vertex = triangles[triangle]->corners[i]; Knows(vertex))
                    AddCorner(3 * triangle + i, vertex);
    }

    bool Knows(std::uint32_t vertex) const { return vertex - m_first < m_firstCorners.size(); }

    const Vector& GetPlace(std::uint32_t vertex) const { return m_vertices[vertex]; }

    void Get(std::uint32_t vertex, Fan& fan) const
    {
        fan.clear();
        ForEachLeaf(vertex,
            [&](std::uint32_t corner, std::uint32_t next, std::uint32_t last)
            {
                const Triangle& triangle = *m_triangles[corner / 3];
                fan.emplace_back(
                    corner, next, last, triangle.kind, triangle.normal, m_vertices[next], m_vertices[last]);
            });
    }

    /// Whether the vertex of a fan can move to `target` without breaking the surface (the link condition): they must
    /// have no neighbours in common except for those opposite to the edge between them.
    bool CanJoin(const Fan& fan, std::uint32_t target) const
    {
        std::size_t size = 0;
        std::size_t commonCount = 0;
        ForEachLeaf(target,
            [&](std::uint32_t, std::uint32_t next, std::uint32_t)
            {
                ++size;
                commonCount += std::ranges::find(fan, next, &Leaf::next) != fan.end();
            });
        const bool isTetrahedron = size == 3 && fan.size() == 3; // nothing would be left of it
        return commonCount == 2 && !isTetrahedron;
    }

    /// Moves the vertex of a fan to `target`. Two of its triangles vanish.
    void Join(const Fan& fan, std::uint32_t target)
    {
        for (const Leaf& leaf : fan)
        {
            Triangle& triangle = *m_triangles[leaf.corner / 3];
            if (leaf.next == target || leaf.last == target)
            {
                DropCorner(GetNext(leaf.corner));
                DropCorner(GetNext(GetNext(leaf.corner)));
                triangle.Remove();
            }
            else
            {
                triangle.corners[leaf.corner % 3] = target;
                AddCorner(leaf.corner, target);
            }
        }
    }

    std::uint32_t GetVertex(std::uint32_t corner) const { return m_triangles[corner / 3]->corners[corner % 3]; }
    static std::uint32_t GetNext(std::uint32_t corner) { return corner % 3 == 2 ? corner - 2 : corner + 1; }

    /// Whether two vertices are the ends of a side of a triangle.
    bool AreJoined(std::uint32_t a, std::uint32_t b) const
    {
        bool areJoined = false;
        ForEachLeaf(
            a, [&](std::uint32_t, std::uint32_t next, std::uint32_t last) { areJoined |= next == b || last == b; });
        return areJoined;
    }

    /// The corner of the neighbouring triangle that lies beyond the side opposite to a corner.
    std::uint32_t FindBeyond(std::uint32_t corner) const
    {
        const std::uint32_t from = GetVertex(GetNext(GetNext(corner)));
        const std::uint32_t to = GetVertex(GetNext(corner));
        std::uint32_t beyond = kNone;
        ForEachLeaf(from,
            [&](std::uint32_t i, std::uint32_t next, std::uint32_t)
            {
                if (next == to)
                    beyond = GetNext(GetNext(i));
            });
        return beyond;
    }

    /// Turns the side between two triangles: it joins the corners on both sides of it afterwards. `beyond` is the
    /// corner that `FindBeyond` returns for `corner`.
    void TurnSide(std::uint32_t corner, std::uint32_t beyond)
    {
        const std::uint32_t vertex = GetVertex(corner);
        MoveCorner(GetNext(GetNext(corner)), GetVertex(beyond));
        MoveCorner(GetNext(GetNext(beyond)), vertex);
    }

private:
    void AddCorner(std::uint32_t corner, std::uint32_t vertex)
    {
        const std::uint32_t next = std::exchange(m_firstCorners[vertex - m_first], corner);
        m_links[corner] = {kNone, next};
        if (next != kNone)
            m_links[next][0] = corner;
    }

    void DropCorner(std::uint32_t corner)
    {
        if (!Knows(GetVertex(corner)))
            return;
        const auto [last, next] = m_links[corner];
        (last == kNone ? m_firstCorners[GetVertex(corner) - m_first] : m_links[last][1]) = next;
        if (next != kNone)
            m_links[next][0] = last;
    }

    void MoveCorner(std::uint32_t corner, std::uint32_t vertex)
    {
        DropCorner(corner);
        m_triangles[corner / 3]->corners[corner % 3] = vertex;
        AddCorner(corner, vertex);
    }

    /// Calls `use(corner, next, last)`.
    template <class Use>
    void ForEachLeaf(std::uint32_t vertex, const Use& use) const
    {
        for (std::uint32_t i = m_firstCorners[vertex - m_first]; i != kNone; i = m_links[i][1])
            if (const Triangle& triangle = *m_triangles[i / 3]; !triangle.IsRemoved())
                use(i, triangle.corners[(i + 1) % 3], triangle.corners[(i + 2) % 3]);
    }

    std::span<const Vector> m_vertices;
    std::uint32_t m_first;
    std::span<Triangle* const> m_triangles;
    std::vector<std::uint32_t> m_firstCorners; ///< of each vertex
    /// The corners before and behind each one in the list of its vertex.
    std::vector<std::array<std::uint32_t, 2>> m_links;
};

/// Where the borders between kinds of surface lead from a vertex. One that runs through it may be cut short there.
class KindBorder
{
public:
    KindBorder(const Vector& vertex, const Fan& fan, float tolerance)
    {
        if (std::ranges::all_of(fan, [&](const Leaf& leaf) { return leaf.kind == fan.front().kind; }))
            return;
        m_isFree = false;
        std::array<Vector, 2> places;
        std::size_t count = 0;
        for (const Leaf& leaf : fan)
        {
            const auto beside = std::ranges::find(fan, leaf.last, &Leaf::next);
            if (beside == fan.end() || beside->kind == leaf.kind)
                continue;
            if (count == m_ends.size())
                return;
            m_ends[count] = leaf.last;
            places[count++] = leaf.lastPlace;
        }
        const Vector way = places[1] - places[0];
        const Vector side = Cross(way, vertex - places[0]);
        m_isStraight = count == 2 && Dot(side, side) <= tolerance * tolerance * Dot(way, way);
    }

    /// Whether the kinds stay where they are when the vertex goes to another one.
    bool Allows(std::uint32_t target) const
    {
        return m_isFree || (m_isStraight && (target == m_ends[0] || target == m_ends[1]));
    }

private:
    std::array<std::uint32_t, 2> m_ends{};
    bool m_isFree = true;
    bool m_isStraight = false;
};
} // namespace Verifier::Dual
