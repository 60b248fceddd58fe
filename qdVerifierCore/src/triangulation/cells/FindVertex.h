#pragma once

#include "qdVerifierCore/src/triangulation/cells/CellPatches.h"

namespace Verifier
{
class SweptPlaces;
}

namespace Verifier::Dual
{
/// Returns the vertex of a patch of surface in a cell: where the planes of its crossings meet, and those of `walls`,
/// which no nail meets (see `HiddenWallFinder`).
///
/// Planes that are nearly parallel may meet far beyond the real end of the surface. So the vertex never lies outside of
/// what the stock was made from, nor in front of faces that surely go on there. `swept` is given for pictures: then the
/// vertex also doesn't lie in what moves have taken away.
Vector FindVertex(const BlockCrossings& grid, const Place& cell, std::span<const Crossing> crossings,
    std::span<const CrossingCorner> patch, const PlaneSum& walls, const geom::TAlignedBox3<float>& box,
    SweptPlaces* swept = nullptr);
} // namespace Verifier::Dual
