#pragma once

#include "qdVerifierCore/src/collision/MeasureClearance.h"

#include <optional>
#include <span>

namespace cadcam
{
template <class T>
class qdTMesh;
}

namespace Verifier
{
/// Measures a placed mesh against all places that the stock passes while it turns. The distances come in ascending
/// order; what is found is nearer than the first one that the stock violates, and not nearer than the one before.
std::optional<Clearance> MeasureTurnedClearance(qdvExtFieldWorkpiece& workpiece, const cadcam::qdTMesh<float>& mesh,
    const MATH::Frame<float>& placement, std::span<const float> distances);
} // namespace Verifier
