#pragma once

#include "qdVerifierCore/src/intersection/qdvMoveIntersection.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/tooltraces/qdvInterpolationInterval.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <functional>

namespace Verifier
{
namespace qdvMoveIntersection
{
/// One piece of a move. The functions below are the steps that all solids share when they cut along it.
struct LinearSegment
{
    const qdvGeneralLinearToolTrace& trace;
    float deviation;
    qdvInterpolationInterval interval;
};

/// Returns flags. The material is what the cut can meet on the board, in the frame of the nails. If that is not valid,
/// there is nothing to do.
using CutBoard = std::function<std::uint32_t(qdvBoard& board, const geom::TAlignedBox3<float>& material)>;

/// On one board of nails after the other.
Result CutBoards(const geom::TAlignedBox3<float>& sweptBox, const Parameters& parameters, const CutBoard& cutBoard);

/// For a stretch of the move. The material is what it can reach, in the frame of the nails.
IntersectorCallContext MakeContext(const qdvInterpolationInterval& interval, const Parameters& parameters,
    qdvBoard& board, const geom::TAlignedBox3<float>& material);

bool AnyCallbackNeedsNails(const NailCallbacks& callbacks);
} // namespace qdvMoveIntersection
} // namespace Verifier
