#pragma once

#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <optional>

namespace Verifier
{
/// Whether a surface is so steep that upright nails tell nothing of it, only those on its both sides.
bool IsWall(const cadcam::qdTPoint3d<float>& normal);

/// What lies farther from a place tells nothing of it.
float GetReachOfSurfaceData(const qdvWorkpiece& workpiece);

/// What the stock knows of its surface at the nail point nearest to a place. The normal tells which of several surfaces
/// near the place is meant. Both normals are in the frame of the stock.
qdvVertexData FindSurfaceData(
    const qdvWorkpiece& workpiece, const cadcam::qdTPoint3d<float>& place, const cadcam::qdTPoint3d<float>& normal);

struct SurfacePoint
{
    cadcam::qdTPoint3d<float> place;
    qdvVertexData data; ///< its normal is in the frame of the stock
};

/// The nearest place on an upright wall, if there is any within the reach. Only upright nails need it, which end
/// nowhere in walls; three boards have none.
std::optional<SurfacePoint> FindWallPoint(
    const qdvWorkpiece& workpiece, const cadcam::qdTPoint3d<float>& place, float reach);
} // namespace Verifier
