#pragma once

#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <optional>

namespace Verifier
{
/// Whether a surface is so steep that vertical nails don't end in it, but only stand on both sides of it.
bool IsWall(const cadcam::qdTPoint3d<float>& normal);

/// The greatest distance from which data is taken for a place.
float GetReachOfSurfaceData(const qdvWorkpiece& workpiece);

/// The surface data of the nail point nearest to a place. The normal decides between several surfaces near the place.
/// Both normals are in stock coordinates.
qdvVertexData FindSurfaceData(
    const qdvWorkpiece& workpiece, const cadcam::qdTPoint3d<float>& place, const cadcam::qdTPoint3d<float>& normal);

struct SurfacePoint
{
    cadcam::qdTPoint3d<float> place;
    qdvVertexData data; ///< its normal is in stock coordinates
};

/// The nearest point on a vertical wall within `reach`. Only needed for stocks that have vertical nails only: these
/// don't end in walls. Returns nothing for stocks with three boards.
std::optional<SurfacePoint> FindWallPoint(
    const qdvWorkpiece& workpiece, const cadcam::qdTPoint3d<float>& place, float reach);
} // namespace Verifier
