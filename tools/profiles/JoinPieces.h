#pragma once

#include "geometry2d/qd2dContour.h"

#include <vector>

namespace cadcam::qdRevolvedProfileNormalization
{
/// Puts the pieces of a revolved profile together to paths, in whatever order and direction they are drawn. Small gaps
/// between them close, and what is drawn twice counts once. A path that comes back is complete.
std::vector<qd2dContour<double>> JoinPieces(const qd2dContour<double>& profile, double tolerance);

/// Back to its start, or from the axis to the axis.
bool ComesBack(const qd2dContour<double>& path, double tolerance);
} // namespace cadcam::qdRevolvedProfileNormalization
