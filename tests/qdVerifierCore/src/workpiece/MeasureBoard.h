#pragma once

#include "qdVerifierCore/src/nails/qdvListSurface.h"

namespace Verifier
{
/// The volume of the material as the nails of one board tell it alone.
inline double MeasureBoard(const qdvListSurface& board, const NailVolumes& volumes)
{
    double volume = 0;
    for (std::int32_t j = 0; j < board.GetSecondAxis().count; ++j)
        for (std::int32_t i = 0; i < board.GetFirstAxis().count; ++i)
            for (int position = 0; const qdvSurfaceElement& point : board.GetNail(i, j))
                volume += volumes.GetNail(board.GetDirection(), i, j).area * (position++ % 2 ? 1 : -1) * point.height;
    return volume;
}
} // namespace Verifier
