#pragma once

#include "qdVerifierCore/src/triangulation/CellPatches.h"

namespace Verifier::Dual
{
/// Of a patch of surface in a cell that has such a nail at its lowest corner: where the planes meet, but behind the
/// sides of the stock. Sharp grooves end where their sides meet: see `SharpNails`.
Vector FindVertex(const qdvExtFieldWorkpiece& stock, const Place& nail, std::span<const Crossing> crossings,
    std::span<const CrossingCorner> patch, const PlaneSum& planes, const geom::TAlignedBox3<float>& box, bool isSharp);
} // namespace Verifier::Dual
