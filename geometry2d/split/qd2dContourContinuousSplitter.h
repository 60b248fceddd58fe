#pragma once

#include "geometry2d/qd2dContour.h"

#include <vector>

namespace cadcam
{
/// Parts a contour where its elements don't meet.
class qd2dContourContinuousSplitter
{
public:
    using Pieces = std::vector<misc::qdAutoPointer<qd2dContour<double>>>;

    /// Copies of the elements, polylines as single lines, in contours without a gap larger than the tolerance. An empty
    /// contour throws, an empty polyline gives nothing.
    static Pieces Split(const qd2dGeometry<double>& geometry, double tolerance);
};
} // namespace cadcam
