#pragma once

#include "qdVerifierCore/src/collision/MeasureClearance.h"

namespace Verifier
{
/// The same for all places that the stock passes while it turns.
std::vector<Clearance> MeasureTurnedClearance(qdvExtFieldWorkpiece& workpiece, const cadcam::TriangleTree& mesh,
    const MATH::Frame<float>& placement, float reach);
} // namespace Verifier
