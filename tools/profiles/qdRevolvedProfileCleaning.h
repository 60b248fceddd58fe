#pragma once

#include "geometry2d/qd2dContour.h"

/// Putting the elements of a profile in order, without joining it to the axis.
namespace cadcam::qdRevolvedProfileNormalization
{
using ProfilePlace = qd2dContour<double>::Elements::const_iterator;

/// Leaves a flat chain without gaps, needless corners and elements shorter than the tolerance; if wanted also without
/// lines that run back over the one before them.
void CleanUpProfile(qd2dContour<double>& contour, double tolerance, bool removesSpikes);

/// Whether neither the joints nor the ends have a gap larger than the tolerance. An empty contour throws.
bool IsClosedWithinTolerance(const qd2dContour<double>& contour, double tolerance);

/// The element whose start is nearest to the axis, and of several the lowest or the highest. Of those that differ by
/// less than the tolerance it is the last.
ProfilePlace FindStartElement(const qd2dContour<double>& contour, double tolerance);
ProfilePlace FindUpperStartElement(const qd2dContour<double>& contour, double tolerance);

/// Lets a closed contour start there. False for other contours, which stay as they are.
bool RotateToStartElement(qd2dContour<double>& contour, double tolerance);
bool RotateToUpperStartElement(qd2dContour<double>& contour, double tolerance);
} // namespace cadcam::qdRevolvedProfileNormalization
