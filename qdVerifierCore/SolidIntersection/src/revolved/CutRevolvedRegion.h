#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

namespace Verifier::SI
{
class qdvRevolvedRegion;

/// Turns the region about the X, Y or Z axis of the stock, and removes the resulting solid from the nails of a board.
/// If the context doesn't cut, it only reports what would be removed. Only rows in the context's slice are touched, so
/// several threads may each work on one slice. Returns whether nails changed, or would have.
///
/// After every cut, call `qdvListSurface::MarkChanged`.
bool CutRevolvedRegion(const qdvRevolvedRegion& region, VerifierUtil::TurningRotaryAxis axis, qdvListSurface& board,
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context);

/// Removes everything outside of that solid.
bool KeepRevolvedRegion(const qdvRevolvedRegion& region, VerifierUtil::TurningRotaryAxis axis, qdvListSurface& board,
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context);
} // namespace Verifier::SI
