#pragma once

#include "qdverifiermath/Quaternion.h"
#include "qdverifiermath/TVector3.h"

namespace Verifier::math
{
template <class T>
using TQuaternion = MATH::Quaternion<T>;

/// The shortest turn from one unit vector into another; from a vector into its opposite, about its `GetUnitOrthogonal`.
template <class T>
TQuaternion<T> RotationBetween(const TVector3<T>& from, const TVector3<T>& to);
} // namespace Verifier::math
