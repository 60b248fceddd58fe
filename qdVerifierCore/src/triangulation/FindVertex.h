#pragma once

#include "qdVerifierCore/src/triangulation/CellPatches.h"

namespace Verifier
{
class SweptPlaces;
}

namespace Verifier::Dual
{
/// Of a patch of surface in a cell: where its planes and those of walls that none of its crossings shows meet, but
/// behind the sides of the stock. Sharp grooves end where their sides meet: see `SharpNails`.
Vector FindVertex(const BlockCrossings& grid, const Place& cell, std::span<const Crossing> crossings,
    std::span<const CrossingCorner> patch, const PlaneSum& walls, const geom::TAlignedBox3<float>& box,
    SweptPlaces* swept = nullptr);
} // namespace Verifier::Dual
