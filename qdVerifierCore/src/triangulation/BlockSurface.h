#pragma once

#include "qdVerifierCore/src/triangulation/PlaceSet.h"
#include "qdVerifierCore/src/triangulation/SurfaceFans.h"

namespace Verifier
{
class qdvExtFieldWorkpiece;
}

namespace Verifier::Dual
{
struct GridShare;

/// The surface of the stock in a block of the grid. It closes up with those of the blocks around it.
struct BlockSurface
{
    /// Cells a side. Polygons of a block also have vertices in the cells just below it.
    static constexpr std::int32_t kCells = PlaceSet::kSide - 2;

    static constexpr std::int32_t kNear = 5; ///< sight of all blocks

    /// Vertices that come from a cell at the border, or from one where they are fixed. All blocks that know the cell list
    /// the same ones.
    struct SharedVertices
    {
        Place cell; ///< in the grid
        std::uint32_t first;
        std::uint32_t count;
        bool isFixed; ///< these may lie so close to each other that they would meet if they moved
    };

    std::vector<Vector> vertices;
    std::vector<Vector> turns; ///< of the normal at each vertex where it turns much, for pictures
    std::vector<Triangle> triangles;
    std::vector<SharedVertices> sharedVertices; ///< in the order of z, y and x
    std::int32_t sight = kNear;                 ///< so far from its grid points nails change it, in their distances
};

/// Each patch of surface in a cell becomes a vertex, where the planes of its crossings meet, so that the edges and
/// corners of the part stay sharp; where these don't meet in the cell, it becomes two. Each crossing becomes a
/// polygon between the vertices of the four cells around its edge. Polygons meet wherever the surface passes from one
/// cell to the next, and nowhere else: that makes it closed, whatever the crossings are. In each cell the surface runs
/// straight from the cell's faces to the vertices, which lie so that no patch goes through another one. Then vertices
/// are removed that no other block knows, as by `SimplifyBlock`, unless the tolerance is 0. The size of a block counts
/// grid points.
BlockSurface MakeBlockSurface(const qdvExtFieldWorkpiece& stock, const Place& firstPoint, const KindFinder& findKind,
    const SurfaceTolerance& tolerance, const GridShare* share = nullptr, const Place& size = kWholeBlock);
} // namespace Verifier::Dual
