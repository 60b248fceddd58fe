#pragma once

#include "qdVerifierCore/src/triangulation/blocks/GridShares.h"

#include <array>
#include <map>
#include <span>
#include <vector>

namespace Verifier::Dual
{
/// The surface in a cell that has cells of a finer grid beside it. On faces and edges that it shares with them it takes
/// their crossings, so that the surface has no cracks there. Each patch of surface gets one vertex, and so does each
/// line in which a patch crosses a face.
class BorderCell
{
public:
    BorderCell(const GridShares& shares, const GridShares::Cell& cell);

    const std::vector<Vector>& GetVertices() const { return m_vertices; }

    struct VerticesOfCrossing
    {
        std::uint32_t ofPatch;
        /// By the place of the face around the edge; two of the four faces belong to the cell.
        std::array<std::uint32_t, 4> ofLines;
    };

    /// The vertices beside each crossing of an edge, from the lowest crossing up. Only the finest grid around an edge
    /// has crossings there.
    std::span<const VerticesOfCrossing> FindVertices(const GridShares::Cell& edge, int axis) const;

private:
    using Edge = std::pair<GridShares::Cell, int>;

    std::vector<Vector> m_vertices;
    std::map<Edge, std::vector<VerticesOfCrossing>> m_edges;
};
} // namespace Verifier::Dual
