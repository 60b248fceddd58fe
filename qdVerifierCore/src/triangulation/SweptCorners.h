#pragma once

#include "qdVerifierCore/src/triangulation/BlockCrossings.h"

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
/// those beside it. The nails go counter-clockwise around the cell, from its first corner on.
struct SweptCorners
{
    std::vector<Vector> vertices; ///< a single one if all surfaces meet there
    int first = 0;                ///< from here to the second next one the surface is divided into triangles
};

/// None where the nails' own surfaces meet, or others than the moves have made them.
std::optional<SweptCorners> FindSweptCorners(const BlockCrossings& crossings, const Place& cell, SweptPlaces& swept);
} // namespace Verifier::Dual
