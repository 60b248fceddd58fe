#pragma once

#include "qdVerifierCore/src/bodies/ClosedSurface.h"

#include <numeric>

namespace Verifier::SI
{
/// Corners of triangles that meet in a point and have something in common.
class CornerGroups
{
public:
    explicit CornerGroups(const ClosedSurface& surface) : m_surface(surface), m_parents(3 * surface.triangles.size())
    {
        std::iota(m_parents.begin(), m_parents.end(), 0u);
    }

    void JoinAlong(const ClosedSurface::Edge& edge)
    {
        for (const std::uint32_t point : {edge.from, edge.to})
            m_parents[Find(edge.left, point)] = Find(edge.right, point);
    }

    /// Names the group by one of its corners.
    std::uint32_t Find(std::uint32_t triangle, std::uint32_t point)
    {
        const auto& corners = m_surface.triangles[triangle].corners;
        return Find(3 * triangle + (corners[0] == point ? 0 : corners[1] == point ? 1 : 2));
    }
    std::uint32_t Find(std::uint32_t corner)
    {
        while (m_parents[corner] != corner)
            corner = m_parents[corner] = m_parents[m_parents[corner]];
        return corner;
    }

private:
    const ClosedSurface& m_surface;
    std::vector<std::uint32_t> m_parents;
};
} // namespace Verifier::SI
