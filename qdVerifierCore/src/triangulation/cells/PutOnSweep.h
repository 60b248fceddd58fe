#pragma once

#include "qdVerifierCore/src/triangulation/PlaneSum.h"
#include "qdVerifierCore/src/triangulation/Surface.h"
#include "qdVerifierCore/src/triangulation/crossings/BlockCrossings.h"

#include <span>

namespace Verifier::Dual
{
/// Returns a place near a crossing, moved exactly onto the surface that a tool has left there. If `findSweep` is empty,
/// nobody wants that, and the place stays.
Vector PutOnSweep(const BlockCrossings& crossings, const SweepFinder& findSweep, Crossing end, const Vector& place);

/// Does the same for the vertex of a patch, on which several surfaces may meet. A round surface is only near the planes
/// that touch it at the nails, so planes that touch it next to the vertex are taken, twice. `walls` are those from
/// `HiddenWallFinder`.
Vector PutOnSweep(const BlockCrossings& crossings, const SweepFinder& findSweep, const Place& cell,
    std::span<const CrossingCorner> patch, const PlaneSum& walls, const geom::TAlignedBox3<float>& box, Vector vertex);
} // namespace Verifier::Dual
