#pragma once

#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/bodies/ClosedSurface.h"

namespace Verifier::SI
{
/// Corners of triangles that meet in a point and have something in common.
class CornerGroups
{
public:
    explicit CornerGroups(const ClosedSurface& surface) : m_surface(surface), m_corners(3 * surface.triangles.size()) {}

    void JoinAlong(const ClosedSurface::Edge& edge)
    {
        for (const std::uint32_t point : {edge.from, edge.to})
            m_corners.Unite(GetCorner(edge.left, point), GetCorner(edge.right, point));
    }

    /// Names the group by one of its corners.
    std::uint32_t Find(std::uint32_t triangle, std::uint32_t point) { return Find(GetCorner(triangle, point)); }
    std::uint32_t Find(std::uint32_t corner) { return m_corners.Find(corner); }

private:
    std::uint32_t GetCorner(std::uint32_t triangle, std::uint32_t point) const
    {
        const auto& corners = m_surface.triangles[triangle].corners;
        return 3 * triangle + (corners[0] == point ? 0 : corners[1] == point ? 1 : 2);
    }

    const ClosedSurface& m_surface;
    qdvDsu m_corners;
};
} // namespace Verifier::SI
