/*
 * Inverts, chains and measures placements made of a rotation and a position, relying on rotations
 * of length 1.
 */
#include "qdverifiermath/Frame.h"

#include "qdverifiermath/IsFinite.h"

#include <cmath>
#include <numbers>

namespace MATH
{
template <class T>
Frame<T> Frame<T>::Inverse() const
{
    // The conjugate undoes a rotation only at length 1.
    const Quaternion<T> back = rotation.Conjugated();
    return {-back.Rotate(position), back};
}

template <class T>
Frame<T> Frame<T>::operator*(const Frame& other) const
{
    return {Transform(other.position), Quaternion<T>::MultiplyNormalized(rotation, other.rotation)};
}

template <class T>
T Frame<T>::GetRollAngleDegrees() const
{
    // Without the tilt only a turn about Z remains, and where it takes +X shows the angle.
    const Quaternion<T> tilt = Quaternion<T>::FromDirection(GetAxis());
    const Vector x = Quaternion<T>::MultiplyNormalized(tilt.Conjugated(), rotation).Rotate({1, 0, 0});
    constexpr T kZero = T(1e-12);
    if (std::abs(x.x) <= kZero)
        return x.y > 0 ? 90 : -90;
    // A tiny negative y would otherwise give -180 instead of 180.
    if (std::abs(x.y) <= kZero)
        return x.x > 0 ? 0 : 180;
    return std::atan2(x.y, x.x) * 180 / std::numbers::pi_v<T>;
}

template <class T>
bool Frame<T>::IsFinite() const
{
    return cadcam::IsFinite(position) && std::isfinite(rotation.GetLength());
}

template struct Frame<float>;
template struct Frame<double>;
} // namespace MATH
