#pragma once

#include "meshes/qdTMesh.h"

namespace cadcam
{
class qdOpticDiamondTool;

/// The nose of the insert (`kCuttingPart`) or its shank (`kNonCuttingPart`), each a closed body with its normals
/// outwards. Growth moves every face outwards, or inwards when it is negative; empty when nothing is left.
misc::qdAutoPointer<qdTMesh<double>> CreateOpticDiamondMesh(
    const qdOpticDiamondTool& tool, std::uint32_t part, double tolerance, double growth);

/// Where the arbor stands on the shank.
qdTPoint3d<double> GetTopOfShank(const qdOpticDiamondTool& tool);
} // namespace cadcam
