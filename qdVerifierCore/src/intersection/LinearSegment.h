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
/// One straight piece of a move. The functions below are the steps that all solids share when they cut along it.
struct LinearSegment
{
    const qdvGeneralLinearToolTrace& trace;
    float deviation;
    qdvInterpolationInterval interval;
};

/// A little more than the way sweeps, so that material above a tool can be told from material that ends there. What a
/// move adds ends where the workspace does.
geom::TAlignedBox3<float> GetReach(const geom::TAlignedBox3<float>& sweptBox, const Parameters& parameters);

/// Lets `cutBoard`, which returns flags, act on one board of nails after the other.
Result CutBoards(const geom::TAlignedBox3<float>& sweptBox, const Parameters& parameters,
    const std::function<std::uint32_t(qdvBoard&)>& cutBoard);

/// What a cut can meet on a board, in the frame of the nails. If that is not valid, there is nothing to do.
geom::TAlignedBox3<float> FindReachableMaterial(
    qdvBoard& board, const geom::TAlignedBox3<float>& reach, const Parameters& parameters);

/// For a stretch of the move. The material is what it can reach, in the frame of the nails.
IntersectorCallContext MakeContext(const qdvInterpolationInterval& interval, const Parameters& parameters,
    qdvBoard& board, const geom::TAlignedBox3<float>& material);

bool AnyCallbackNeedsNails(const NailCallbacks& callbacks);
} // namespace qdvMoveIntersection
} // namespace Verifier
