#pragma once

#include "qdVerifierCore/src/triangulation/BlockSurface.h"

namespace Verifier::Dual
{
class DoubledNails;

/// The surface in a block of the grid when all nails run along Z. It passes through their ends and runs straight
/// between them: material that meets in height on neighbouring nails hangs together, and so do gaps; others end at
/// their own nail, upright. It's closed, whatever the nails hold. Inside the block it's simplified already.
BlockSurface MakeUprightBlockSurface(const qdvExtFieldWorkpiece& stock, const DoubledNails& nails,
    const Place& firstCell, const SurfaceTolerance& tolerance, const KindFinder& findKind);
} // namespace Verifier::Dual
