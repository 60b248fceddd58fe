#pragma once

#include "qdVerifierCore/src/collision/MeasureClearance.h"

#include <span>

namespace cadcam
{
template <class T>
class qdTMesh;
}

namespace Verifier
{
/// Measures a placed mesh against all places that the stock passes while it turns. The distances come in descending
/// order; each chunk that doesn't keep them all comes with the smallest one that it violates.
std::vector<Clearance> MeasureTurnedClearance(qdvExtFieldWorkpiece& workpiece, const cadcam::qdTMesh<float>& mesh,
    const MATH::Frame<float>& placement, std::span<const float> distances);
} // namespace Verifier
