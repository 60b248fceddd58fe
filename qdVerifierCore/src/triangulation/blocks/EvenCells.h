#pragma once

#include "qdVerifierCore/src/triangulation/blocks/BlockPolygons.h"
#include "qdVerifierCore/src/triangulation/moves/ThinCuts.h"

#include <array>
#include <optional>
#include <span>
#include <vector>

namespace Verifier::Dual
{
/// The cells of a block that the surface passes evenly, as it does nearly everywhere. Their vertices lie in the middle
/// of their patches, and where it also goes on evenly around them, several cells share one. Nearly all others would
/// only be removed again.
class EvenCells
{
public:
    /// Normals on a surface that several cells share differ by less: the square of their distance at 3 degrees.
    static constexpr float kMostTurn = 0.003f;

    /// `mayBeRound`: whether cells count where the surface turns a little. Else only planes do.
    EvenCells(const BlockCrossings& crossings, const CrossingKinds& kinds, bool mayBeRound);

    /// Returns the vertex of a cell that has only this patch, if the surface passes it evenly. Then the cell is also
    /// remembered, to be joined with others. `edges` are those that the patch crosses, see `kCrossedEdges`.
    std::optional<Vector> FindVertex(const Place& cell, std::span<const CrossingCorner> patch, std::uint32_t edges);

    /// Tells that all cells since the last tile make another one: up to eight side by side, of which the lowest has
    /// even numbers. They have got `count` vertices from `first` on.
    void EndTile(std::uint32_t first, std::size_t count);

    /// Joins the cells of each tile where the surface is round, but strays less than the tolerance.
    void JoinTiles(float tolerance, BlockPolygons& polygons, std::vector<Vector>& vertices) const;

    /// Joins rows of cells in planes; with `joinsSides` also along the sides of the block.
    void JoinRows(bool joinsSides, ThinCuts& cuts, BlockPolygons& polygons, const std::vector<Vector>& vertices) const;

private:
    /// Cells that may share the vertex of the first one.
    struct Tile
    {
        std::uint32_t vertex;
        std::size_t firstEnd; ///< in `m_roundEnds`
        std::size_t lastEnd;
    };

    /// A cell in which a plane crosses all edges along one axis.
    struct FlatCell
    {
        Place place;
        int axis;
        std::array<CrossingCorner, 4> ends;
    };

    /// Through how many of the cells around a crossing the surface passes evenly, and how many are a `FlatCell`.
    struct Around
    {
        int even = 0;
        int flat = 0;
    };

    bool IsInPlane(std::uint32_t crossing, const Vector& place) const;
    Vector GetMiddle(std::span<const CrossingCorner> patch) const;
    bool IsAmongFlatNails(const FlatCell& cell, int rowAxis, bool isBeforeAmongThem) const;

    const BlockCrossings& m_crossings;
    const CrossingKinds& m_kinds;
    bool m_mayBeRound;
    std::vector<Around> m_around; ///< by crossing
    std::vector<FlatCell> m_flatCells;
    std::vector<CrossingCorner> m_roundEnds;    ///< in cells that a round surface passes evenly
    std::array<std::uint32_t, 8> m_tileEdges{}; ///< the edges that it crosses in the cells of the current tile
    std::size_t m_firstEndOfTile = 0;
    std::vector<Tile> m_tiles;
};
} // namespace Verifier::Dual
