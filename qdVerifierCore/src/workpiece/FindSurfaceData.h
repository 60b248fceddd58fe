#pragma once

#include "qdVerifierCore/src/nails/qdvVertexData.h"

namespace Verifier
{
class qdvWorkpiece;

/// Whether a surface is so steep that upright nails tell nothing of it, only those on its both sides.
bool IsWall(const cadcam::qdTPoint3d<float>& normal);

/// What lies farther from a place tells nothing of it.
float GetReachOfSurfaceData(const qdvWorkpiece& workpiece);

/// What the stock knows of its surface at the nail point nearest to a place. The normal tells which of several surfaces
/// near the place is meant. Both normals are in the frame of the stock.
qdvVertexData FindSurfaceData(
    const qdvWorkpiece& workpiece, const cadcam::qdTPoint3d<float>& place, const cadcam::qdTPoint3d<float>& normal);
} // namespace Verifier
