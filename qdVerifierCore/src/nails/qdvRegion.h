#pragma once

#include "qdVerifierCore/src/nails/ToNewZ.h"

#include <optional>

namespace Verifier
{
/// A part of space to ask the stock about: a box, an oriented box, or the intersection of both.
class qdvRegion
{
public:
    using AlignedBox = geom::TAlignedBox3<float>;
    using OrientedBox = geom::TBox3<float>;

    qdvRegion(const AlignedBox& box) : m_bounds(box) {}
    qdvRegion(const OrientedBox& box) : m_bounds(geom::AlignedBoxOfOrientedBox(box)), m_orientedBox(box) {}
    qdvRegion(const AlignedBox& box, const OrientedBox& orientedBox)
        : m_bounds(geom::ClipAlignedBoxByOrientedBox(box, orientedBox)), m_orientedBox(orientedBox)
    {
    }

    bool IsEmpty() const { return !m_bounds.IsValid(); }
    const AlignedBox& GetBounds() const { return m_bounds; }

    /// If there is an oriented box, the region is its intersection with the bounds.
    const std::optional<OrientedBox>& GetOrientedBox() const { return m_orientedBox; }

    /// Intersects the region with a box.
    void ClipTo(const AlignedBox& box)
    {
        m_bounds.Intersect(box);
        if (m_orientedBox)
            m_bounds = geom::ClipAlignedBoxByOrientedBox(m_bounds, *m_orientedBox);
    }

    /// Converts to the coordinates of a board, as `util::ToNewZ` does.
    void TurnToNails(std::uint32_t direction)
    {
        m_bounds = util::ToNewZ(direction, m_bounds);
        if (m_orientedBox)
            m_orientedBox = util::ToNewZ(direction, *m_orientedBox);
    }

    void MoveUp(float distance)
    {
        m_bounds.min.z += distance;
        m_bounds.max.z += distance;
        if (m_orientedBox)
            m_orientedBox->center.z += distance;
    }

private:
    AlignedBox m_bounds;
    std::optional<OrientedBox> m_orientedBox;
};
} // namespace Verifier
