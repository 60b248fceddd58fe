#pragma once

#include "qdVerifierCore/src/triangulation/crossings/BlockCrossings.h"
#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"

#include <optional>
#include <span>

namespace Verifier::Dual
{
/// Returns the small rounding that a tool has left at a crossing, if there is one.
std::optional<SweptPlaces::Rounding> FindRounding(const SweptPlaces& swept, const Crossing& end);

/// Moves the vertex of a patch onto the small roundings that tools have left in its cell, and onto the borders at which
/// they begin smoothly. Returns nothing if there are none.
std::optional<Vector> FindOnRoundings(const BlockCrossings& crossings, const SweptPlaces& swept, Vector vertex,
    std::span<const CrossingCorner> patch, const geom::TAlignedBox3<float>& box);
} // namespace Verifier::Dual
