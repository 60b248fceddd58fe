#pragma once

#include "tools/profiles/qdRevolvedProfileNormalization.h"

/// Questions about a revolved profile: x is the distance from the tool axis, y the height along it.
namespace cadcam::qdRevolvedProfileValidation
{
using qdRevolvedProfileNormalization::IsNormalized;
using qdRevolvedProfileNormalization::IsSelfIntersecting;

/// Held together without gaps, and either exactly closed or open by more than the tolerance.
bool IsNotDegenerated(const qd2dGeometry<double>& geometry, double tolerance);

/// Points, lines and arcs too small to matter, at any depth.
bool HasDegeneratedSegments(const qd2dGeometry<double>& geometry, double tolerance);

bool HasNegativeX(const qd2dGeometry<double>& geometry, double tolerance);
bool ContainsPoint(const qd2dContour<double>& profile);          ///< at any depth
bool ContainsNestedGeometry(const qd2dContour<double>& profile); ///< contours or polylines
bool IsLineOnAxis(const qd2dGeometry<double>& geometry, double tolerance);
bool HasLineOnAxis(const qd2dContour<double>& profile, double tolerance);

/// No element lies left of the axis or rises.
bool IsDescendingInPositiveX(const qd2dContour<double>& profile);

/// An open profile is closed to the left of everything first. A single line that doesn't rise to the right or fall to
/// the left counts as clockwise.
bool IsClockwise(const qd2dContour<double>& profile);
} // namespace cadcam::qdRevolvedProfileValidation
