#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

namespace Verifier::SI
{
class qdvRevolvedRegion;

/// Takes the solid that the region passes about X, Y or Z of the stock out of the nails of a board, exactly, or only
/// reports what that would remove when the context doesn't cut. Only the rows of the context's slice are touched, so
/// threads may work on a slice each. Returns whether nails changed, or would have.
///
/// As with every cut the board must be told afterwards what changed (`qdvListSurface::MarkChanged`).
bool CutRevolvedRegion(const qdvRevolvedRegion& region, VerifierUtil::TurningRotaryAxis axis, qdvListSurface& board,
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context);

/// Removes everything else.
bool KeepRevolvedRegion(const qdvRevolvedRegion& region, VerifierUtil::TurningRotaryAxis axis, qdvListSurface& board,
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context);
} // namespace Verifier::SI
