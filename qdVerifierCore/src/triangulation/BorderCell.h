#pragma once

#include "qdVerifierCore/src/triangulation/GridShares.h"

#include <map>
#include <span>
#include <vector>

namespace Verifier::Dual
{
/// A cell that has finer grids beside it. What these know of its faces and edges belongs to it, so its surface runs to
/// the same crossings as that in the cells around. Each patch has one vertex.
class BorderCell
{
public:
    BorderCell(const GridShares& shares, const GridShares::Cell& cell);

    const std::vector<Vector>& GetVertices() const { return m_vertices; }

    /// Those that belong to the crossings of an edge, from below. Only the finest grid around an edge has some.
    std::span<const std::uint32_t> FindVertices(const GridShares::Cell& edge, int axis) const;

private:
    using Edge = std::pair<GridShares::Cell, int>;

    std::vector<Vector> m_vertices;
    std::map<Edge, std::vector<std::uint32_t>> m_edges;
};
} // namespace Verifier::Dual
