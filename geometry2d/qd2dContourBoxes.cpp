/*
 * Merges the boxes of many contours into one and compares two boxes side by side.
 */
#include "geometry2d/qd2dContourBoxes.h"

#include <cmath>

namespace cadcam
{
qd2dBoundingBox<double> GetContoursBoundingBox(const std::vector<qd2dContour<double>>& contours)
{
    qd2dBoundingBox<double> box;
    for (const auto& contour : contours)
        box.Extend(contour.GetBoundingBox());
    return box;
}

bool AreBoxesNearlyEqual(const qd2dBoundingBox<double>& a, const qd2dBoundingBox<double>& b)
{
    // The tolerance is absolute: from 8192 upwards neighbouring doubles lie more than 1e-12 apart,
    // so there only equal sides pass.
    const auto isNear = [](double x, double y) { return std::abs(x - y) <= 1e-12; };
    return a.IsInitialized() && b.IsInitialized() && isNear(a.GetMinX(), b.GetMinX()) &&
           isNear(a.GetMaxX(), b.GetMaxX()) && isNear(a.GetMinY(), b.GetMinY()) && isNear(a.GetMaxY(), b.GetMaxY());
}
} // namespace cadcam
