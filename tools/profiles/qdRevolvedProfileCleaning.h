#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"

#include <vector>

/// Cleaning profiles and making them continuous again, in place.
namespace cadcam::qdRevolvedProfileNormalization
{
/// Which lines may go that run back over the line before them.
enum class qdSpikes
{
    KeepShape, ///< only those that don't reach farther than the rest of the profile
    RemoveAll
};

/// Flattens the profile, closes small gaps, removes spikes and merges lines.
void CleanProfile(qd2dContour<double>& profile, double tolerance, qdSpikes spikes = qdSpikes::KeepShape);

void RemoveOverlappingLines(qd2dContour<double>& profile, double tolerance, qdSpikes spikes = qdSpikes::KeepShape);
bool LinesOverlap(const qd2dLine<double>& a, const qd2dLine<double>& b, double tolerance);

void CloseGapsInPlace(qd2dContour<double>& profile, double tolerance);

/// The continuous parts of a cleaned copy.
std::vector<qd2dContour<double>> SplitIntoParts(const qd2dContour<double>& profile, double tolerance);

/// Lets a closed contour start with the element whose start is nearest to the axis, and of several the lowest or the
/// highest. False for other contours, which stay as they are.
bool RotateToLowerLeftStart(qd2dContour<double>& contour, double tolerance);
bool RotateToUpperLeftStart(qd2dContour<double>& contour, double tolerance);

/// Lets a closed profile that runs along the axis start and end there instead.
void StartAtAxis(qd2dContour<double>& profile, double tolerance);

/// The element that `RotateToLowerLeftStart` takes. Of those that differ by less than the tolerance it is the last.
qd2dContour<double>::Elements::const_iterator FindStartElement(const qd2dContour<double>& contour, double tolerance);
} // namespace cadcam::qdRevolvedProfileNormalization
