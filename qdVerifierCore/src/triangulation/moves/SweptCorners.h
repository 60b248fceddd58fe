#pragma once

#include "qdVerifierCore/src/triangulation/crossings/BlockCrossings.h"

#include <array>
#include <optional>
#include <span>

namespace Verifier
{
class SweptPlaces;
}

namespace Verifier::Dual
{
/// The surface in a cell where moves have left something between its four upright nails that none of them meets, like a
/// side of a narrow stroke, or a ridge between two passes. Each nail gets a vertex of its own, where its surface meets
/// those beside it.
struct SweptCorners
{
    std::array<Vector, 4> vertices;
    int first = 0; ///< the surface is divided into two triangles from this vertex to the opposite one
};

/// Returns nothing where one vertex is enough: where all surfaces meet in one place, or none of them makes an edge, or
/// something else than moves has made them.
std::optional<SweptCorners> FindSweptCorners(
    const BlockCrossings& crossings, const Place& cell, std::span<const CrossingCorner> nails, SweptPlaces& swept);

/// Returns the surface that the moves of upright tools have left straight above or below a place.
Crossing FindSweptPlace(const qdvExtFieldWorkpiece& stock, const Vector& place, SweptPlaces& swept);

/// Returns the wall between two upright nails, if there is nothing else between them.
std::optional<Crossing> FindSweptWall(
    const qdvExtFieldWorkpiece& stock, const Crossing& upper, const Crossing& lower, SweptPlaces& swept);
} // namespace Verifier::Dual
