#pragma once

#include "geometry2d/qd2dContour.h"

namespace cadcam
{
class qdRevolvedTool;

/// Returns the outline of the cutting part and the shaft of a typed tool, from the tip on the axis up to the shoulder
/// length. It lies `tolerance` inside the tool, or outside when that is negative; a tolerance that leaves nothing of
/// the tool throws `misc::qdException`.
qd2dContour<double> DrawRevolvedTool(const qdRevolvedTool& tool, double tolerance);
} // namespace cadcam
