#pragma once

#include "qdverifiermath/qdTPoint3d.h"
#include "qdverifiermath/qdvReal.h"

#include <type_traits>

/// Vector operations; `T` is `float` or `double`.
namespace Verifier::math
{
template <class T>
using TVector3 = cadcam::qdTPoint3d<T>;

/// Makes the vector 1 long. One no longer than the threshold becomes the unit vector whose components are equal.
template <class T>
TVector3<T>& NormalizeOrDefault(TVector3<T>& v, std::type_identity_t<T> threshold = Math::Epsilon<T>());

/// The same, but returns the length that the vector had, or 0 when it became the default.
template <class T>
T NormalizeOrDefaultLength(TVector3<T>& v, std::type_identity_t<T> threshold = Math::Epsilon<T>());

/// How far a turns into b about the axis, seen along it, in radians within (-π, π]; 0 when either is parallel to the
/// axis. The axis has length 1.
template <class T>
T SignedAngleAroundAxis(const TVector3<T>& a, const TVector3<T>& b, const TVector3<T>& axis);

struct AxisAngle
{
    TVector3<double> axis;
    double angle; ///< radians within [0, π]
};

/// The turn that takes one unit vector into another.
QD_API AxisAngle AxisAngleBetween(const TVector3<double>& from, const TVector3<double>& to);

/// Whether the cosine of the angle between two directions is greater than the given one. Throws
/// `qdcadcamError::NullVector` for a null vector.
QD_API bool AreDirectionsClose(const TVector3<double>& a, const TVector3<double>& b, double cosine);

/// The nearest multiple of the step, which is positive; of two equally near ones that farther from 0.
template <class T>
T RoundToMultiple(T value, T step);

/// Rounds components no larger than the threshold to multiples of 1e-9.
QD_API TVector3<float> RoundNearZeroComponents(const TVector3<float>& v, float threshold);

/// A unit vector perpendicular to the given one that changes smoothly with it almost everywhere.
template <class T>
TVector3<T> AnyPerpendicular(const TVector3<T>& direction);
} // namespace Verifier::math
