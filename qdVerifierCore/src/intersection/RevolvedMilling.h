#pragma once

#include "qdVerifierCore/src/intersection/LinearSegment.h"

#include <span>

namespace Verifier::qdvMoveIntersection
{
/// Cuts with a solid of revolution. There may be several successive pieces if no callback wants single ones: nails that
/// several of them reach are then changed only once.
Result IntersectMove_Revolved(std::span<const qdvGeneralLinearToolTrace> pieces, float deviation,
    const qdvInterpolationInterval& interval, const Parameters& parameters);

/// The box around everything that an element sweeps, enlarged by its offset and by the segment's deviation from the
/// true movement.
geom::TAlignedBox3<float> GetSweptBox(const qdvRevolvedLinearToolTrace& trace,
    const qdvRevolvedToolElementProfileData& profile, float offset, float deviation);
} // namespace Verifier::qdvMoveIntersection
