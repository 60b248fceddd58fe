/*
 * Removes the connected pieces of a surface that don't belong to wanted chunks. Vertices are first
 * joined into pieces through the triangles they share, then a sample of each piece's triangles
 * votes by the chunk of the nearest surface data, and the piece stays or goes as a whole.
 */
#include "qdVerifierCore/src/stockmesh/KeepChunks.h"

#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"

#include <numeric>

namespace Verifier
{
namespace
{
/// Of each vertex, the one that stands for its piece.
std::vector<std::uint32_t> FindPieces(const Dual::Surface& surface)
{
    std::vector<std::uint32_t> pieces(surface.vertices.size());
    std::iota(pieces.begin(), pieces.end(), 0);
    const auto find = [&](std::uint32_t vertex)
    {
        while (pieces[vertex] != vertex)
            vertex = pieces[vertex] = pieces[pieces[vertex]];
        return vertex;
    };
    // Joins the corners' pieces: triangles (0, 1, 2) and (2, 3, 4) share vertex 2, so all five
    // vertices end up with the same one.
    for (const Dual::Triangle& triangle : surface.triangles)
        for (const std::uint32_t corner : triangle.corners)
            pieces[find(corner)] = find(triangle.corners[0]);
    for (std::uint32_t vertex = 0; vertex < pieces.size(); ++vertex)
        pieces[vertex] = find(vertex);
    return pieces;
}
} // namespace

void KeepChunks(
    Dual::Surface& surface, const qdvWorkpiece& stock, const std::function<bool(std::int32_t chunkId)>& isWanted)
{
    constexpr std::uint32_t kAsked = 64; // triangles of a piece, at least; a few may lie nearer to another chunk
    const std::vector<std::uint32_t> pieces = FindPieces(surface);
    std::vector<std::uint32_t> counts(pieces.size(), 0); // of triangles, by piece
    for (const Dual::Triangle& triangle : surface.triangles)
        ++counts[pieces[triangle.corners[0]]];
    std::vector<std::uint32_t> passed(pieces.size(), 0);
    std::vector<std::int32_t> balance(pieces.size(), 0);
    for (const Dual::Triangle& triangle : surface.triangles)
    {
        const std::uint32_t piece = pieces[triangle.corners[0]];
        // Spreads the votes over the piece: of 200 triangles, 200 / 64 + 1 = 4, so every fourth is
        // asked. The 1 keeps the divisor from being zero in small pieces.
        if (passed[piece]++ % (counts[piece] / kAsked + 1) != 0)
            continue;
        const auto& [a, b, c] = triangle.corners;
        const Dual::Vector middle = (surface.vertices[a] + surface.vertices[b] + surface.vertices[c]) / 3;
        balance[piece] += isWanted(FindSurfaceData(stock, middle, triangle.normal).chunkId) ? 1 : -1;
    }
    // A tie removes the piece too.
    std::erase_if(
        surface.triangles, [&](const Dual::Triangle& triangle) { return balance[pieces[triangle.corners[0]]] <= 0; });
    surface.TidyUp();
}
} // namespace Verifier
