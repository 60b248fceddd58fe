#pragma once

#include "meshes/TriangleTree.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdverifiermath/Frame.h"

#include <vector>

namespace Verifier
{
/// Where a mesh comes nearest to one chunk of the stock.
struct Clearance
{
    float distance; ///< 0 when they touch or share space
    cadcam::qdTPoint3d<float> place;
    std::int32_t chunkId; ///< `qdvVertexData::kNone` while chunks aren't marked
};

/// Measures the surface of a placed mesh against the stock, as exactly as the nails lie dense. What is farther away
/// than the reach doesn't count.
std::vector<Clearance> MeasureClearance(qdvExtFieldWorkpiece& workpiece, const cadcam::TriangleTree& mesh,
    const MATH::Frame<float>& placement, float reach);
} // namespace Verifier
