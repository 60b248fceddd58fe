#pragma once

#include "qdVerifierCore/src/triangulation/crossings/PlaceSet.h"
#include "qdVerifierCore/src/triangulation/reduction/SurfaceFans.h"
#include "qdVerifierGeom/TAlignedBox3.h"

namespace Verifier
{
class qdvExtFieldWorkpiece;
}

namespace Verifier::Dual
{
struct GridShare;

/// The triangles of one block of the grid. Together with those of the blocks around it they close the surface.
struct BlockSurface
{
    /// The number of cells along each side of a block. Its triangles also have corners in the cells just below it.
    static constexpr std::int32_t kCells = PlaceSet::kSide - 2;

    /// The vertices of one cell that other blocks know, too, as it lies at the border of the block; or that must stay
    /// where they are. All blocks that know the cell list the same vertices in the same order.
    struct SharedVertices
    {
        Place cell; ///< place in the grid of the whole stock
        std::uint32_t first;
        std::uint32_t count;
        bool isFixed; ///< they must stay, since they lie so close together that they could meet if they moved
    };

    /// Changes so many nail distances away from the grid points of a block always count, and each step may look there.
    static constexpr std::int32_t kNear = 5;

    std::vector<Vector> vertices;
    /// For pictures: by how much the normal turns at each vertex where it turns much. On both sides of a strip that is
    /// narrower than a cell, as small fillets have some, it is the way across that, with the length 1.
    std::vector<Vector> turns;
    std::vector<Triangle> triangles;
    std::vector<SharedVertices> sharedVertices; ///< in the order of z, y and x
    geom::TAlignedBox3<float> sight;            ///< where nails farther away were asked, see `NailsInSight`
    std::uint64_t askedMoves = 0;               ///< see `SweptPlaces::GetAskedMoves`
};

/// Makes the surface in a block from what the nails say. The method is known as dual contouring (Ju, Losasso, Schaefer,
/// Warren: Dual Contouring of Hermite Data, 2002):
/// 1. `BlockCrossings` finds where the surface crosses the edges of the grid, and its normals there.
/// 2. `CrossingKinds` tells what the surface shows at each crossing.
/// 3. Each cell that the surface passes gets a vertex where the planes of its crossings meet. So edges and corners of
///    the part stay sharp. `CellVertices` finds it; where the surface runs on evenly, `EvenCells` joins cells instead.
/// 4. `BlockPolygons` makes a polygon of each crossing, between the vertices of the four cells around its edge.
/// 5. `SimplifyBlock` removes vertices that no other block knows, unless the tolerance is 0.
///
/// In this cross-section the corner of a part lies in a cell. Its vertex `o` is where the planes of the crossings `x`
/// meet:
///
///         air --------- air
///          |             |
///          |    o--------x---   surface
///          |    |        |
///         air --x--- material
///
/// Thin walls and gaps need more: a cell has a vertex for each piece of surface in it, and two for a piece whose planes
/// don't meet in the cell (see `CellPatches.h`). The pieces are kept from going through each other.
///
/// The surface is closed whatever the crossings are, as polygons meet wherever it passes from one cell to the next, and
/// nowhere else. `size` counts the grid points of the block.
BlockSurface MakeBlockSurface(const qdvExtFieldWorkpiece& stock, const Place& firstPoint, const KindFinder& findKind,
    const SurfaceTolerance& tolerance, const GridShare* share = nullptr, const Place& size = kWholeBlock);
} // namespace Verifier::Dual
