#pragma once

#include "geometry2d/qd2dContour.h"

#include <utility>
#include <vector>

namespace cadcam::qdSplitGeometries
{
/// Cuts lines and arcs where they meet each other, and arcs at their extreme points. The pieces come in the order of
/// their sources and run like them. Within the tolerance they share nothing but ends, which then are exactly the same
/// points; stretches that two sources share give equal pieces.
std::vector<qd2dContour<double>::Element> Split(
    const std::vector<qd2dContour<double>::Element>& geometries, double tolerance);

/// Also gives all ends of the pieces, sorted by y, then x.
std::vector<qd2dContour<double>::Element> Split(const std::vector<qd2dContour<double>::Element>& geometries,
    double tolerance, std::vector<qdTPoint2d<double>>& splitPoints);

/// The same for all together, with the pieces of each by themselves.
std::pair<std::vector<qd2dContour<double>::Element>, std::vector<qd2dContour<double>::Element>> SplitBoth(
    const std::vector<qd2dContour<double>::Element>& first, const std::vector<qd2dContour<double>::Element>& second,
    double tolerance);
} // namespace cadcam::qdSplitGeometries
