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
/// One straight piece of a move. The functions below are used by all kinds of solids that cut along it.
struct LinearSegment
{
    const qdvGeneralLinearToolTrace& trace;
    float deviation;
    qdvInterpolationInterval interval;
};

/// Cuts one board and returns flags. `material` is the box of what the cut can meet there, in the board's coordinates.
/// If it is invalid, there is nothing to cut.
using CutBoard = std::function<std::uint32_t(qdvBoard& board, const geom::TAlignedBox3<float>& material)>;

/// Calls `cutBoard` for one board after the other.
Result CutBoards(const geom::TAlignedBox3<float>& sweptBox, const Parameters& parameters, const CutBoard& cutBoard);

/// The context for cutting a part of the move. `material` is the box of what it can reach, in the board's coordinates.
IntersectorCallContext MakeContext(const qdvInterpolationInterval& interval, const Parameters& parameters,
    qdvBoard& board, const geom::TAlignedBox3<float>& material);

bool AnyCallbackNeedsNails(const NailCallbacks& callbacks);
} // namespace qdvMoveIntersection
} // namespace Verifier
