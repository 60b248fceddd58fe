/*
 * Builds the quaternion between two unit vectors, with a path of its own for opposite ones.
 */
#include "qdverifiermath/TQuaternion.h"

namespace Verifier::math
{
template <class T>
TQuaternion<T> RotationBetween(const TVector3<T>& from, const TVector3<T>& to)
{
    constexpr T kOpposite = T(1e-6);
    if (Length(from + to) > kOpposite)
        return TQuaternion<T>::FromVectorToVector(from, to);
    const TVector3<T> axis = from.GetUnitOrthogonal();
    // Half of 180 degrees has cosine 0 and sine 1, so the axis enters unscaled.
    return {0, axis.x, axis.y, axis.z};
}

template TQuaternion<float> RotationBetween(const TVector3<float>&, const TVector3<float>&);
template TQuaternion<double> RotationBetween(const TVector3<double>&, const TVector3<double>&);
} // namespace Verifier::math
