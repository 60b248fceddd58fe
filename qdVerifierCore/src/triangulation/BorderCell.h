#pragma once

#include "qdVerifierCore/src/triangulation/GridShares.h"

#include <array>
#include <map>
#include <span>
#include <vector>

namespace Verifier::Dual
{
/// A cell that has finer grids beside it. What these know of its faces and edges belongs to it, so its surface runs to
/// the same crossings as that in the cells around. Each patch has one vertex, and so has each line over a face.
class BorderCell
{
public:
    BorderCell(const GridShares& shares, const GridShares::Cell& cell);

    const std::vector<Vector>& GetVertices() const { return m_vertices; }

    struct VerticesOfCrossing
    {
        std::uint32_t ofPatch;
        std::array<std::uint32_t, 4> ofLines; ///< by place of their face around the edge; the cell has two of these
    };

    /// Those around the crossings of an edge, from below. Only the finest grid around an edge has some.
    std::span<const VerticesOfCrossing> FindVertices(const GridShares::Cell& edge, int axis) const;

private:
    using Edge = std::pair<GridShares::Cell, int>;

    std::vector<Vector> m_vertices;
    std::map<Edge, std::vector<VerticesOfCrossing>> m_edges;
};
} // namespace Verifier::Dual
