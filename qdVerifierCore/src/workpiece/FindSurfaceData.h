#pragma once

#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <optional>

namespace Verifier
{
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

/// The nail point that stands for the surface nearest to a place, or a point on a wall that no nail meets. Nothing if
/// the surface is farther away than `reach`.
std::optional<SurfacePoint> FindSurfacePoint(
    const qdvWorkpiece& workpiece, const cadcam::qdTPoint3d<float>& place, float reach);
} // namespace Verifier
