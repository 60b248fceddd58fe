#pragma once

#include "geometry2d/qd2dContour.h"

/// Bringing the segments of a profile into order.
namespace cadcam::qdRevolvedProfileNormalization
{
/// A flat copy of lines and arcs: collinear lines that follow each other are one, elements shorter than the tolerance
/// are gone, and lines lead to the arcs.
qd2dContour<double> MergeSegments(const qd2dContour<double>& profile, double tolerance);

/// Reverses, in place, elements that end where the one before them ends.
void AlignSegments(qd2dContour<double>& profile, double tolerance);

/// A copy in which lines join the points to their neighbours.
qd2dContour<double> ConnectPoints(const qd2dContour<double>& profile);

/// Whether neither the joints nor the ends have a gap larger than the tolerance. An empty contour throws.
bool IsClosedWithin(const qd2dContour<double>& contour, double tolerance);
} // namespace cadcam::qdRevolvedProfileNormalization
