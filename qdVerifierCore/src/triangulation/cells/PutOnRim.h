#pragma once

#include "qdVerifierCore/src/triangulation/NailsInSight.h"
#include "qdVerifierCore/src/triangulation/crossings/BlockCrossings.h"

#include <span>

namespace Verifier::Dual
{
/// Returns the vertex of a cell, moved to the round rim of a face in which the stock ends, if it lies beside that.
///
/// Nails across the spindle may miss the foot of a turned wall that rises from the face. Then its fillet seems to lead
/// farther in, and flats beside it farther out. All nails along the spindle around the cell tell the rim better.
///
/// `own` are the crossings around the vertex, and `all` those of the whole patch.
Vector PutOnRim(NailsInSight& nails, const BlockCrossings& crossings, const Place& cell,
    std::span<const CrossingCorner> own, std::span<const CrossingCorner> all, const Vector& vertex);
} // namespace Verifier::Dual
