#pragma once

#include "geometry2d/qd2dContour.h"

/// Brings revolved profiles into the one form that tool meshes and intersections rely on: a flat chain of lines and
/// arcs right of the axis that runs counter-clockwise, from the axis up to the axis or once round.
namespace cadcam::qdRevolvedProfileNormalization
{
/// A normed copy of the profile, or the nearest to it that can be had; the debugger output is told.
qd2dContour<double> ToNormedProfile(const qd2dContour<double>& profile, double tolerance);

/// In place. False when the result isn't normed or crosses itself; the debugger output is told of crossings.
bool Normalize(qd2dContour<double>& profile, double tolerance);

/// The same without a look at crossings.
bool NormalizeProfile(qd2dContour<double>& profile, double tolerance);

/// Lets a closed profile that runs along the axis start and end there instead.
void StartAtAxis(qd2dContour<double>& profile, double tolerance);

/// Leads the ends of an open profile to the axis, or closes it when they lie at one height.
void CompleteOpenProfile(qd2dContour<double>& profile, double tolerance);

/// Coordinates of the ends that are nearly 0 become 0.
void SnapEndsToZero(qd2dContour<double>& profile, double tolerance);
} // namespace cadcam::qdRevolvedProfileNormalization
