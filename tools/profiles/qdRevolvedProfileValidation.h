#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"

/// The questions to ask about a revolved profile: x is the distance from the tool axis, y the height along it.
namespace cadcam::qdRevolvedProfileValidation
{
/// In the form that the normalisation produces; an empty profile is.
bool IsNormalized(const qd2dContour<double>& profile, double tolerance);

/// Whether the outline crosses itself once small gaps and spikes are gone.
bool IsSelfIntersecting(const qd2dContour<double>& profile);

/// Held together without gaps, and either exactly closed or open by more than the tolerance.
bool IsNotDegenerated(const qd2dGeometry<double>& geometry, double tolerance);
bool IsDegenerated(const qd2dGeometry<double>& geometry, double tolerance);

bool HasNegativeX(const qd2dGeometry<double>& geometry, double tolerance);
bool HasLineOnAxis(const qd2dContour<double>& profile, double tolerance);

/// The tolerance is for the cross product of the two lines.
bool AreParallelLines(const qd2dGeometry<double>& a, const qd2dGeometry<double>& b, double tolerance);
bool HasConsecutiveParallelLines(const qd2dContour<double>& profile, double tolerance);

/// No element lies left of the axis or rises.
bool IsDescendingInPositiveX(const qd2dContour<double>& profile);

/// A closed profile starts at its lowest of the points nearest to the axis; an open one runs from the axis up to the
/// axis.
bool HasProperStart(const qd2dContour<double>& profile, double tolerance);

/// Which way round a profile runs; an open one is closed to the left of everything first. A single line that doesn't
/// rise to the right or fall to the left counts as clockwise.
bool IsClockwise(const qd2dContour<double>& profile);
bool IsCounterClockwise(const qd2dContour<double>& profile);
bool IsClockwisePolyline(const qd2dPolyLine<double>& polyLine);

/// Whether the profile and the axis have anything between them.
bool EnclosesArea(const qd2dContour<double>& profile);

/// The area of all triangles between the origin and the segments, whichever way they run. An open polyline throws.
double GetFanArea(const qd2dPolyLine<double>& polyLine);

/// Within 0.01.
qd2dPolyLine<double> ToPolyline(const qd2dContour<double>& profile);

/// Both close an open polyline with level lines to an upright one: the axis, or one left of all points.
qd2dPolyLine<double> CloseAlongAxis(const qd2dPolyLine<double>& polyLine);
qd2dPolyLine<double> CloseLeftOfProfile(const qd2dPolyLine<double>& polyLine);
} // namespace cadcam::qdRevolvedProfileValidation
