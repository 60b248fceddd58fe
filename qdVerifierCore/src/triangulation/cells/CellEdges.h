#pragma once

#include "qdVerifierCore/src/triangulation/crossings/PlaceSet.h"

namespace Verifier::Dual
{
/// One of the twelve edges of a cell.
struct CellEdge
{
    int axis; ///< along which it runs
    Place offset;
    /// The cell's place among the four around the edge, counter-clockwise from the one below both other axes.
    int quadrant;
    int lowCorner; ///< where the edge begins: a bit for each axis

    constexpr int GetHighCorner() const { return lowCorner + (1 << axis); }
};

inline constexpr std::array<CellEdge, 12> kCellEdges = []
{
    constexpr int kQuadrants[2][2] = {{2, 1}, {3, 0}};
    std::array<CellEdge, 12> edges{};
    for (int i = 0; i < 12; ++i)
    {
        const int axis = i / 4;
        const int next = i % 2;
        const int last = i / 2 % 2;
        edges[i] = {axis, {}, kQuadrants[next][last], next << (axis + 1) % 3 | last << (axis + 2) % 3};
        edges[i].offset[(axis + 1) % 3] = next;
        edges[i].offset[(axis + 2) % 3] = last;
    }
    return edges;
}();

/// For each set of corners in material, the edges that lead from a corner inside to one outside: a bit for each of
/// `kCellEdges`.
inline constexpr std::array<std::uint32_t, 256> kCrossedEdges = []
{
    std::array<std::uint32_t, 256> result{};
    for (unsigned corners = 0; corners < 256; ++corners)
        for (std::size_t i = 0; i < kCellEdges.size(); ++i)
            result[corners] |= ((corners >> kCellEdges[i].lowCorner ^ corners >> kCellEdges[i].GetHighCorner()) & 1)
                               << i;
    return result;
}();

constexpr std::uint32_t kUprightEdges = 0xF00;

/// Whether these are all edges along one axis.
constexpr bool AreAlongAxis(std::uint32_t edges)
{
    return edges == 0xF || edges == 0xF0 || edges == kUprightEdges;
}
} // namespace Verifier::Dual
