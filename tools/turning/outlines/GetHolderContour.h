#pragma once

#include "geometry2d/qd2dContour.h"
#include "tools/Declarations.h"

namespace cadcam
{
/// The outline of a turning insert's holder, in the frame of `GetCuttingPartContour`. Other tools throw.
qd2dContour<double> GetHolderContour(const qdTool& tool);
} // namespace cadcam
