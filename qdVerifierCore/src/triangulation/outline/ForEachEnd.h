#pragma once

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/triangulation/NailsInSight.h"
#include "qdVerifierCore/src/triangulation/outline/End.h"

namespace Verifier::Dual::Outline
{
/// Calls `use(end)` for each end in a box that nails of the boards have there, in the frame of the stock, until that
/// returns false. Returns whether it never did.
template <class Use>
bool ForEachEnd(
    NailsInSight& nails, std::span<const qdvListSurface> boards, const geom::TAlignedBox3<float>& box, const Use& use)
{
    const auto useOfStock = [&](const qdvListSurface& board, GridPoint nail, const qdvSurfaceElement& end)
    {
        return use(End{Vector(board.ToStock(nail.x, nail.y, end.height)),
            Vector(util::FromNewZ(board.GetDirection(), end.data.normal)), &end.data});
    };
    return nails.ForEachEnd(boards, box, useOfStock);
}
} // namespace Verifier::Dual::Outline
