#pragma once

#include "qdVerifierCore/src/triangulation/CellPatches.h"

#include <array>
#include <optional>

namespace Verifier
{
class SweptPlaces;
}

namespace Verifier::Dual
{
/// The surface in a cell where moves have left something between its four upright nails that none of them meets, like
/// a side of a narrow stroke, or a ridge between two passes. Each nail has a vertex there, where its surface meets
/// those beside it, at the nail's place in the patch.
struct SweptCorners
{
    std::array<Vector, 4> vertices;
    int first = 0; ///< from here to the second next one the surface is divided into triangles
};

/// None where all surfaces meet, where none of them makes an edge, or where others than the moves have made them.
std::optional<SweptCorners> FindSweptCorners(
    const BlockCrossings& crossings, const Place& cell, std::span<const CrossingCorner> nails, SweptPlaces& swept);

/// What the moves of upright tools have left above or below a place.
Crossing FindSweptPlace(const qdvExtFieldWorkpiece& stock, const Vector& place, SweptPlaces& swept);

/// Of a wall that passes of a round tip have bent, from a place straight up to the rim, if that is less than a nail
/// distance above.
std::optional<Vector> FindNormalUpToRim(const qdvExtFieldWorkpiece& stock, const Crossing& wall, SweptPlaces& swept);

/// The wall between two upright nails if there is nothing else.
std::optional<Crossing> FindSweptWall(
    const qdvExtFieldWorkpiece& stock, const Crossing& upper, const Crossing& lower, SweptPlaces& swept);
} // namespace Verifier::Dual
