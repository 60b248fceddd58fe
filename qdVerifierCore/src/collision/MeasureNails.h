#pragma once

#include "meshes/TriangleTree.h"
#include "qdVerifierCore/src/collision/MaterialAroundNails.h"
#include "qdVerifierCore/src/collision/MeasureClearance.h"

#include <functional>

namespace Verifier
{
/// Appends the corners of a body of the stock where they are as an obstacle sees them. It may give the body more
/// corners that lie in it.
using BodyPlacer =
    std::function<void(MaterialAroundNails::ConvexBody& body, std::vector<cadcam::TriangleTree::ExactPoint>& placed)>;

/// Where an obstacle comes nearest to each chunk, as far as nails in a region of the stock show it.
std::vector<Clearance> MeasureNails(const qdvExtFieldWorkpiece& stock, const qdvListSurface::AlignedBox& region,
    const cadcam::TriangleTree& obstacle, const BodyPlacer& place, float reach);
} // namespace Verifier
