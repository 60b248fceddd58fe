#pragma once

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"

#include <vector>

namespace cadcam
{
class qd2dArcMerger
{
public:
    /// Whether one arc can replace two that follow each other, within the tolerance; then sets it.
    static bool IsPossibleToMergeArcs(
        const qd2dArc<double>& first, const qd2dArc<double>& second, double tolerance, qd2dArc<double>& merged);

    /// Replaces runs of arcs on one circle by single arcs.
    static void MergeArcs(std::vector<qd2dContour<double>::Element>& arcs, double tolerance);
};

qd2dContour<double> MergeContourArcs(const qd2dContour<double>& contour, bool keepStartPoint);
} // namespace cadcam
