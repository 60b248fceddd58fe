#pragma once

#include "qdVerifierCore/src/intersection/LinearSegment.h"
#include "tools/Declarations.h"

namespace Verifier::qdvMoveIntersection
{
/// Cuts with a wire, which only the extended model allows. An endless wire cuts whatever stock it meets.
///
/// Two points of the wire go straight and take it along: the ends of a wire with ends, and otherwise the points at the
/// host's guide planes or, without these, the point of the frames and one at a fixed distance from it.
Result IntersectMove_Wire(const cadcam::qdWireSolidDefinition<double>& wire, const LinearSegment& segment,
    qdvWorkpiece& workpiece, const Parameters& parameters);
} // namespace Verifier::qdvMoveIntersection
