#pragma once

#include "geometry2d/qd2dPolyLine.h"
#include "meshes/shapes/qdTruncatedCone.h"

#include <vector>

namespace cadcam
{
/// The solids, one upon the other along z, that a profile from the bottom up to the top stands for when it is turned
/// about the tool axis. Level segments give none; one that runs down throws `qdcadcamException` 2144.
std::vector<qdTruncatedCone<double>> ConvertProfileToShapes(const qd2dPolyLine<double>& profile);
} // namespace cadcam
