#pragma once

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/triangulation/outline/End.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

namespace Verifier::Dual::Outline
{
/// Calls `use(end)` for each end in a box that nails of the boards have there, in the frame of the stock, until that
/// returns false. Returns whether it never did.
template <class Use>
bool ForEachEnd(std::span<const qdvListSurface> boards, const geom::TAlignedBox3<float>& box, const Use& use)
{
    for (const qdvListSurface& board : boards)
    {
        const geom::TAlignedBox3<float> space = board.ToBoard(box);
        const qdvNailRect nails = board.FindNails(space);
        for (std::int32_t j = nails.y0; j < nails.y1; ++j)
            for (std::int32_t i = nails.x0; i < nails.x1; ++i)
                for (const auto& [height, data] : board.FindNail(i, j))
                    if (height >= space.min.z && height <= space.max.z &&
                        !use(End{Vector(board.ToStock(i, j, height)),
                            Vector(util::FromNewZ(board.GetDirection(), data.normal)), &data}))
                        return false;
    }
    return true;
}
} // namespace Verifier::Dual::Outline
