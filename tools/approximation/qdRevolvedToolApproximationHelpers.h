#pragma once

#include "geometry2d/qd2dContour.h"

namespace cadcam
{
class qdRevolvedTool;
}

namespace cadcam::qdRevolvedToolApproximationHelpers
{
/// The height of a revolved tool's lowest point. Only tools made of free parts may start elsewhere than at 0.
double GetBottom(const qdRevolvedTool& tool);

/// The profile of a revolved part, moved inward by the offset: then it is of lines within the chord tolerance. Without
/// an offset it is a copy, arcs included.
qd2dContour<double> ApproximateContour(const qd2dContour<double>& profile, double chordTolerance, double offset);
} // namespace cadcam::qdRevolvedToolApproximationHelpers
