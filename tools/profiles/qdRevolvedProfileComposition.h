#pragma once

#include "geometry2d/qd2dContour.h"

/// Joins the profiles of a tool's parts to one that outlines them all. False always means that a profile didn't fit:
/// the composite then holds the pieces side by side, and the debugger output is told.
namespace cadcam::qdRevolvedProfileComposition
{
/// Leaves the profile alone and the composite normed.
bool AddProfile(qd2dContour<double>& composite, const qd2dContour<double>& profile, double tolerance);

/// Without norming anything. May change the profile, and the composite shares its elements afterwards.
bool AddToCompositeProfile(qd2dContour<double>& composite, qd2dContour<double>& profile, double tolerance);
} // namespace cadcam::qdRevolvedProfileComposition
