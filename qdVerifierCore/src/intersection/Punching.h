#pragma once

#include "qdVerifierCore/src/intersection/LinearSegment.h"
#include "tools/Declarations.h"

namespace Verifier::qdvMoveIntersection
{
/// Lets an extruded solid cut a sheet, through which a punch goes at once: whatever part of the way reaches the middle
/// of the sheet leaves a hole. A punch that leans, or moves sideways, cuts what it sweeps.
Result IntersectMove_Punching(
    const cadcam::qdExtrudedSolidDefinition<double>& punch, const LinearSegment& segment, const Parameters& parameters);
} // namespace Verifier::qdvMoveIntersection
