#pragma once

#include "geometry2d/qd2dContour.h"

/// Joins the profiles of a tool's parts to one that outlines them all. False always means that a profile didn't fit:
/// the composite then holds the pieces one after the other, and the debugger output is told.
namespace cadcam::qdRevolvedProfileComposition
{
bool AddToCompositeProfile(qd2dContour<double>& composite, const qd2dContour<double>& profile, double tolerance);

/// The outline of two profiles at the same height.
bool CombineOverlappingProfiles(const qd2dContour<double>& first, const qd2dContour<double>& second,
    qd2dContour<double>& combined, double tolerance);
} // namespace cadcam::qdRevolvedProfileComposition
