#pragma once

#include "qdverifiermath/qdTPoint2d.h"

namespace cadcam
{
/// The direction of a vector in degrees, in [0, 360).
template <class T>
T GetPolarAngleDeg(const qdTPoint2d<T>& v);

/// From a to b in radians, in [-π, π]; positive when b lies counter-clockwise of a.
template <class T>
T GetSignedAngle(const qdTPoint2d<T>& a, const qdTPoint2d<T>& b);

/// From a clockwise to b in degrees, in [0, 360].
double GetClockwiseAngleDeg(const qdTPoint2d<double>& a, const qdTPoint2d<double>& b);

/// The size, in radians within (0, 2π], of the arc that runs from the direction of start through that of inner to that
/// of end. Throws when the inner vector equals one of the others.
template <class T>
T GetAngleThroughInnerPoint(const qdTPoint2d<T>& start, const qdTPoint2d<T>& inner, const qdTPoint2d<T>& end);
} // namespace cadcam
