#pragma once

#include "meshes/TriangleTree.h"
#include "qdverifiermath/Frame.h"

#include <vector>

namespace Verifier
{
class qdvExtFieldWorkpiece;

/// Where a mesh comes nearest to one chunk of the stock.
struct Clearance
{
    static constexpr float kOverlap = -1; ///< the distance when mesh and material share space

    float distance;
    cadcam::qdTPoint3d<float> place;
    std::int32_t chunkId; ///< `qdvVertexData::kNone` while chunks aren't marked
};

/// Measures a placed mesh against the stock, as exactly as the nails lie dense. What is farther away than the reach
/// doesn't count. Touching isn't sharing space.
std::vector<Clearance> MeasureClearance(qdvExtFieldWorkpiece& workpiece, const cadcam::TriangleTree& mesh,
    const MATH::Frame<float>& placement, float reach);
} // namespace Verifier
