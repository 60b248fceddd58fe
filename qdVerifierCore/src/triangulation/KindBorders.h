#pragma once

#include "qdVerifierCore/src/triangulation/BlockCrossings.h"
#include "qdVerifierCore/src/triangulation/PlaneSum.h"
#include "qdVerifierCore/src/triangulation/Surface.h"

namespace Verifier::Dual
{
/// Adds planes across the surface in a cell where its kind changes between four nails that all pass it. How the border
/// runs past the nails around tells its place. Returns its sight, as in `BlockSurface`.
std::int32_t AddKindBorders(
    const BlockCrossings& crossings, const Place& cell, const KindFinder& findKind, PlaneSum& planes);
} // namespace Verifier::Dual
