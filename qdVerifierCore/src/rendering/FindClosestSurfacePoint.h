#pragma once

#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"

#include <optional>

namespace Verifier
{
/// The nail point that lies nearest to a place, if any does within the reach; or else the nearest place on a wall that
/// no nails meet.
std::optional<SurfacePoint> FindClosestSurfacePoint(
    const qdvWorkpiece& workpiece, const cadcam::qdTPoint3d<float>& place, float reach);
} // namespace Verifier
