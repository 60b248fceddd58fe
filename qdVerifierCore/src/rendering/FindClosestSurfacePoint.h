#pragma once

#include "qdVerifierCore/src/nails/qdvVertexData.h"

#include <optional>

namespace Verifier
{
class qdvWorkpiece;

struct SurfacePoint
{
    cadcam::qdTPoint3d<float> place;
    qdvVertexData data; ///< its normal is in the frame of the stock
};

/// The nail point that lies nearest to a place, if any does within the reach; or the place itself if it lies at a wall
/// that no nails meet.
std::optional<SurfacePoint> FindClosestSurfacePoint(
    const qdvWorkpiece& workpiece, const cadcam::qdTPoint3d<float>& place, float reach);
} // namespace Verifier
