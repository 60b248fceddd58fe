#pragma once

#include "geometry2d/qd2dContour.h"

/// Brings revolved profiles into the one form that tool meshes and intersections rely on: a flat chain of lines and
/// arcs right of the axis that runs counter-clockwise, from the axis up to the axis or once round.
/// It is the top of this folder: below it stand composition, validation, cleaning, segments and elements, and none of
/// them calls one further up.
namespace cadcam::qdRevolvedProfileNormalization
{
/// A normed copy of the profile, or the nearest to it that can be had; the debugger output is told.
qd2dContour<double> ToNormedProfile(const qd2dContour<double>& profile, double tolerance);

/// In place. False when the result isn't normed or crosses itself; the debugger output is told of crossings.
bool Normalize(qd2dContour<double>& profile, double tolerance);

/// The same without a look at crossings.
bool NormalizeProfile(qd2dContour<double>& profile, double tolerance);

/// Lets the profile go on without gaps: closes small ones, reverses elements, or else takes the profile apart and puts
/// it together anew. False when the parts don't fit together.
bool RepairProfile(qd2dContour<double>& profile, double tolerance);

/// Leads the ends of an open profile to the axis, or closes it when they lie at one height.
void CompleteOpenProfile(qd2dContour<double>& profile, double tolerance);

/// Coordinates of the ends that are nearly 0 become 0.
void SnapEndsToZero(qd2dContour<double>& profile, double tolerance);

/// Joins the profile of one more part of a tool to the composite and norms what comes out. False when it didn't fit.
bool AddProfile(qd2dContour<double>& composite, const qd2dContour<double>& profile, double tolerance);
} // namespace cadcam::qdRevolvedProfileNormalization
