#pragma once

#include "qdVerifierCore/src/triangulation/blocks/BlockSurface.h"

#include <memory>
#include <vector>

namespace Verifier::Dual
{
/// What pictures have found in a block, and how far away nails were asked for it. A move mostly changes a small part of
/// a block. All that was found farther away still holds, and the next picture needn't look for it again.
class BlockMemory
{
public:
    struct Vertex ///< the only one in a cell
    {
        Place cell;
        cadcam::qdTPoint3d<float> position;
        Place sight; ///< along each axis; in nail distances, as all here
    };

    /// What is known of a cell from earlier pictures, or null.
    const Vertex* FindVertex(const Place& cell) const
    {
        const auto end = m_vertices.begin() + m_knownCount;
        const auto known = std::ranges::lower_bound(m_vertices.begin(), end, cell, {}, &Vertex::cell);
        return known == end || known->cell != cell ? nullptr : &*known;
    }
    void AddVertex(const Vertex& vertex) { m_vertices.push_back(vertex); } ///< for the next picture

    std::shared_ptr<const BlockSurface> surface; ///< what the block looked like before it was reached by changes

    /// For a nail that `SharpNails` leaves as it is: how far around it others were asked to know that. Else 0. Nails
    /// are named by any of their places.
    std::uint8_t& GetSightOfPlain(int axis, const Place& nail)
    {
        return m_plainNails[axis][PlaceSet::kSide * nail[(axis + 2) % 3] + nail[(axis + 1) % 3]];
    }

    /// Forgets what depends on nails in a box, given by its lowest and its highest place.
    void Forget(const std::array<Place, 2>& box)
    {
        const auto& [low, high] = box;
        const auto isNear = [&](const Place& place, int axis, std::int32_t sight)
        { return place[axis] + 1 + sight >= low[axis] && place[axis] - sight <= high[axis]; };
        std::erase_if(m_vertices,
            [&](const Vertex& vertex)
            {
                const auto& [cell, position, sight] = vertex;
                return isNear(cell, 0, sight[0]) && isNear(cell, 1, sight[1]) && isNear(cell, 2, sight[2]);
            });
        std::ranges::sort(m_vertices, {}, &Vertex::cell);
        m_knownCount = std::ssize(m_vertices);
        for (int axis = 0; axis < 3; ++axis)
        {
            const int next = (axis + 1) % 3;
            const int last = (axis + 2) % 3;
            Place nail{};
            for (nail[last] = 0; nail[last] < PlaceSet::kSide; ++nail[last])
                for (nail[next] = 0; nail[next] < PlaceSet::kSide; ++nail[next])
                    if (std::uint8_t& sight = GetSightOfPlain(axis, nail);
                        isNear(nail, next, sight) && isNear(nail, last, sight))
                        sight = 0;
        }
    }

private:
    std::vector<Vertex> m_vertices;
    std::ptrdiff_t m_knownCount = 0; ///< of vertices that earlier pictures have found, by their cells
    std::array<std::array<std::uint8_t, PlaceSet::kSide * PlaceSet::kSide>, 3> m_plainNails{}; ///< by axis
};
} // namespace Verifier::Dual
