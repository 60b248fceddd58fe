#pragma once

#include "geometry2d/qd2dContour.h"

/// Revolved profiles in the one form that tool meshes and intersections rely on: the outline of what lies between the
/// profile and the tool axis, x being the distance from the axis and y the height. It is a flat chain of lines and arcs
/// that runs counter-clockwise, from the axis up to the axis, or once round what stands clear of it.
///
/// Profiles may come in any direction, with gaps, points and nested contours, and may reach left of the axis. The
/// tolerance says how far apart points are that count as one.
namespace cadcam::qdRevolvedProfileNormalization
{
constexpr double kProfileTolerance = 1e-5; ///< that of all tools

/// A copy in that form, or the nearest to it that can be had; the debugger output is told.
qd2dContour<double> ToNormedProfile(const qd2dContour<double>& profile, double tolerance);

/// The same in place. False for a profile that crosses itself, which stays as it is drawn, and for parts side by side,
/// which then follow each other. The debugger output is told of both.
bool Normalize(qd2dContour<double>& profile, double tolerance);

/// Outlines what either profile encloses.
bool AddProfile(qd2dContour<double>& composite, const qd2dContour<double>& profile, double tolerance);

bool IsNormalized(const qd2dContour<double>& profile, double tolerance);

/// Whether the profile, led to the axis where it ends elsewhere, goes round some place twice or the wrong way.
bool IsSelfIntersecting(const qd2dContour<double>& profile);
} // namespace cadcam::qdRevolvedProfileNormalization
