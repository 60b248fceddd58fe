#include "qdVerifierCore/src/rendering/CornerNormals.h"

#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <algorithm>
#include <numeric>

namespace Verifier
{
CornerNormals::CornerNormals(const Dual::Surface& surface, float tolerance, float precision)
    : m_surface(surface), m_tolerance(tolerance), m_precision(precision)
{
    m_faces.reserve(surface.triangles.size());
    for (const Dual::Triangle& triangle : surface.triangles)
        m_faces.push_back(MakeFace(triangle));
    FindTriangles();
    std::vector<std::pair<std::size_t, Point>> corrected;
    for (std::size_t i = 0; i < m_faces.size(); ++i)
        if (const std::optional<Point> normal = FindNormalAround(i))
            corrected.emplace_back(i, *normal);
    for (const auto& [triangle, normal] : corrected)
        m_faces[triangle].normal = normal;
}

/// Nails know best where small triangles look, and large triangles know it themselves.
CornerNormals::Face CornerNormals::MakeFace(const Dual::Triangle& triangle) const
{
    const auto& [a, b, c] = triangle.corners;
    const auto& vertices = m_surface.vertices;
    const Point ab = vertices[b] - vertices[a];
    const Point ac = vertices[c] - vertices[a];
    const Point cross = Cross(ab, ac);
    const float twice = Length(cross);
    const float longest = std::max({Length(ab), Length(ac), Length(ac - ab)});
    return {twice > m_precision * longest ? cross / twice : triangle.normal, twice / 2};
}

void CornerNormals::FindTriangles()
{
    m_firstOfVertex.resize(m_surface.vertices.size() + 1);
    for (const Dual::Triangle& triangle : m_surface.triangles)
        for (const std::uint32_t corner : triangle.corners)
            ++m_firstOfVertex[corner];
    std::partial_sum(m_firstOfVertex.begin(), m_firstOfVertex.end(), m_firstOfVertex.begin());
    m_triangles.resize(m_firstOfVertex.back());
    for (std::uint32_t i = 0; i < m_surface.triangles.size(); ++i)
        for (const std::uint32_t corner : m_surface.triangles[i].corners)
            m_triangles[--m_firstOfVertex[corner]] = i;
    for (std::uint32_t vertex = 0; vertex < m_surface.vertices.size(); ++vertex)
        m_isInside.push_back(IsSurrounded(vertex));
}

std::span<const std::uint32_t> CornerNormals::GetTrianglesAt(std::uint32_t vertex) const
{
    return std::span(m_triangles)
        .subspan(m_firstOfVertex[vertex], m_firstOfVertex[vertex + 1] - m_firstOfVertex[vertex]);
}

/// Where two cuts meet almost smoothly, single nails end in the flank of a tool that hardly touched them. They look
/// like what is around, of which a large triangle tells no more than one that is as large as a nail's share.
std::optional<CornerNormals::Point> CornerNormals::FindNormalAround(std::size_t triangle) const
{
    constexpr float kLargest = 2.5f; // in nail distances
    const Point& normal = m_faces[triangle].normal;
    const float share = m_precision * m_precision / 2;
    geom::TAlignedBox3<float> alike;
    float area = 0;
    Point others;
    for (const std::uint32_t corner : m_surface.triangles[triangle].corners)
    {
        if (!m_isInside[corner])
            return std::nullopt;
        for (const std::uint32_t i : GetTrianglesAt(corner))
        {
            const Face& face = m_faces[i];
            if (m_surface.triangles[i].kind != m_surface.triangles[triangle].kind)
                continue;
            if (PictureEdges::IsSharp(face.normal, normal))
            {
                others += face.normal * std::min(face.area, share);
                continue;
            }
            area += face.area;
            for (const std::uint32_t each : m_surface.triangles[i].corners)
                alike.Extend(m_surface.vertices[each]);
        }
    }
    const Point size = alike.GetSize();
    if (Length(others) <= area || std::max({size.x, size.y, size.z}) > kLargest * m_precision)
        return std::nullopt;
    return Normalized(others);
}

/// Where the surface is closed around a vertex, the triangles at it follow each other.
bool CornerNormals::IsSurrounded(std::uint32_t vertex) const
{
    const auto getNeighbour = [&](std::uint32_t triangle, int steps)
    {
        const auto& corners = m_surface.triangles[triangle].corners;
        return corners[(std::ranges::find(corners, vertex) - corners.begin() + steps) % 3];
    };
    const auto triangles = GetTrianglesAt(vertex);
    return std::ranges::all_of(triangles,
        [&](std::uint32_t triangle)
        {
            return std::ranges::any_of(
                triangles, [&](std::uint32_t other) { return getNeighbour(other, 2) == getNeighbour(triangle, 1); });
        });
}

/// Large triangles count more, so that flat faces stay flat up to their rims. Where nails say that the surface is
/// round, its triangles may turn sharply.
std::optional<CornerNormals::Point> CornerNormals::Find(std::size_t triangle, int corner) const
{
    const std::uint32_t vertex = m_surface.triangles[triangle].corners[corner];
    if (!m_isInside[vertex])
        return std::nullopt;
    const Point& normal = m_faces[triangle].normal;
    Point sum;
    for (const std::uint32_t other : GetTrianglesAt(vertex))
        if (!PictureEdges::IsSharp(m_faces[other].normal, normal) ||
            !PictureEdges::IsSharp(m_surface.triangles[other].normal, m_surface.triangles[triangle].normal))
            sum += m_faces[other].normal * m_faces[other].area;
    return sum == Point() ? normal : Fit(triangle, Normalized(sum));
}

CornerNormals::Point CornerNormals::Fit(std::size_t triangle, const Point& normal) const
{
    const Point& face = m_faces[triangle].normal;
    const Point turn = normal - face * Dot(normal, face);
    const float sine = Length(turn);
    if (sine == 0)
        return normal;
    const auto getPlace = [&](std::uint32_t corner) { return Dot(m_surface.vertices[corner], turn) / sine; };
    const auto [a, b, c] = m_surface.triangles[triangle].corners;
    const auto [low, high] = std::minmax({getPlace(a), getPlace(b), getPlace(c)});
    const float largest = 4 * m_tolerance / std::max(high - low, m_tolerance); // at both ends of an arc
    return sine <= largest ? normal : Normalized(face + turn * (largest / sine));
}
} // namespace Verifier
