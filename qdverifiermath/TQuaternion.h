#pragma once

#include "qdverifiermath/Quaternion.h"
#include "qdverifiermath/TVector3.h"

namespace Verifier::math
{
template <class T>
using TQuaternion = MATH::Quaternion<T>;

/// The shortest turn from one unit vector into another; from a vector into its opposite, about its `GetUnitOrthogonal`.
template <class T>
TQuaternion<T> RotationBetween(const TVector3<T>& from, const TVector3<T>& to)
{
    constexpr T kOpposite = T(1e-6);
    if (Length(from + to) > kOpposite)
        return TQuaternion<T>::FromVectorToVector(from, to);
    const TVector3<T> axis = from.GetUnitOrthogonal();
    return {0, axis.x, axis.y, axis.z};
}
} // namespace Verifier::math
