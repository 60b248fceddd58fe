#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"

namespace cadcam
{
/// Replaces runs of short segments by as few lines and arcs as stay within the tolerance. Every piece ends on an input
/// point, so that the result has no gaps.
class qdPolyLineArcFitter
{
public:
    /// With `joinLines` a straight run becomes one line, else its segments stay.
    qdPolyLineArcFitter(double maxRadius, bool joinLines) : m_maxRadius(maxRadius), m_joinLines(joinLines) {}

    /// Four points or fewer stay as they are, as does everything for a tolerance of 0. Equal points in a row throw.
    qd2dContour<double> Fit2dPolyline(const qd2dPolyLine<double>& polyLine, double tolerance) const;

    /// Arcs pass through; other elements than lines and arcs throw.
    qd2dContour<double> Fit2dPolyline(const qd2dContour<double>& contour, double tolerance) const;

private:
    double m_maxRadius;
    bool m_joinLines;
};
} // namespace cadcam
