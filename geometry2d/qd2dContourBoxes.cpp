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
} // namespace cadcam
