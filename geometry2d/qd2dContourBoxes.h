#pragma once

#include "geometry2d/qd2dContour.h"

#include <vector>

namespace cadcam
{
/// The box round all contours; empty when they are.
qd2dBoundingBox<double> GetContoursBoundingBox(const std::vector<qd2dContour<double>>& contours);

/// Whether no side is off by more than 1e-12. An empty box is like no other.
bool AreBoxesNearlyEqual(const qd2dBoundingBox<double>& a, const qd2dBoundingBox<double>& b);
} // namespace cadcam
