#pragma once

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"

#include <optional>
#include <vector>

/// Joining arcs that lie on one circle, as splitting and offsetting leave them.
namespace cadcam::qd2dArcMerger
{
/// One arc in place of two that follow each other; none when it would stray from them by more than the tolerance.
std::optional<qd2dArc<double>> MergeTwoArcs(
    const qd2dArc<double>& first, const qd2dArc<double>& second, double tolerance);

/// Replaces runs of arcs by single ones. All other elements stay.
void MergeArcs(std::vector<qd2dContour<double>::Element>& elements, double tolerance);

/// A copy with as few arcs as rounding allows. Unless it has to keep its start point, a closed contour that starts
/// within an arc comes to start at an end of it.
qd2dContour<double> MergeContourArcs(const qd2dContour<double>& contour, bool keepStartPoint);
} // namespace cadcam::qd2dArcMerger
