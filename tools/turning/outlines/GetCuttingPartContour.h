#pragma once

#include "geometry2d/qd2dContour.h"
#include "tools/Declarations.h"

namespace cadcam
{
/// The outline of a turning insert as its holder presents it. The arc of the cutting corner is centred on the origin;
/// round, pentagonal, hexagonal and octagonal inserts are centred there themselves. Other tools throw.
qd2dContour<double> GetCuttingPartContour(const qdTool& tool);
} // namespace cadcam
