#include "qdverifiermath/Quaternion.h"

#include <cmath>
#include <numbers>

namespace MATH
{
template <class T>
Quaternion<T> operator*(const Quaternion<T>& a, const Quaternion<T>& b)
{
    return {a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z, a.w * b.x + b.w * a.x + a.y * b.z - a.z * b.y,
        a.w * b.y + b.w * a.y + a.z * b.x - a.x * b.z, a.w * b.z + b.w * a.z + a.x * b.y - a.y * b.x};
}

template <class T>
Quaternion<T> Quaternion<T>::FromAxisAngle(T angle, const Vector& axis)
{
    constexpr T kShortestAxis = T(1e-5);
    const T length = Length(axis);
    if (!(length >= kShortestAxis))
        return {};
    const T half = angle * std::numbers::pi_v<T> / 360;
    const Vector part = axis * (std::sin(half) / length);
    return {std::cos(half), part.x, part.y, part.z};
}

template <class T>
Quaternion<T> Quaternion<T>::FromDirection(const Vector& direction, T extraAngle)
{
    // The half way between +Z and the direction is the axis of a half turn that swaps them; seen from +Z its components
    // are those of the shortest turn.
    const Vector d = cadcam::Normalized(direction);
    const Vector half{d.x, d.y, d.z + 1};
    const T length = Length(half);
    constexpr T kOpposite = T(1e-6);
    const Quaternion tilt =
        length > kOpposite ? Quaternion{half.z / length, -half.y / length, half.x / length, 0} : Quaternion{0, 1, 0, 0};
    return extraAngle == 0 ? tilt : MultiplyNormalized(tilt, FromAxisAngle(extraAngle, {0, 0, 1}));
}

template <class T>
Quaternion<T> Quaternion<T>::MultiplyNormalized(const Quaternion& a, const Quaternion& b)
{
    return (a * b).Normalized();
}

template <class T>
T Quaternion<T>::GetLength() const
{
    return std::sqrt(w * w + x * x + y * y + z * z);
}

template <class T>
Quaternion<T> Quaternion<T>::Normalized(T threshold) const
{
    const T length = GetLength();
    if (!(length > threshold))
        return {};
    return {w / length, x / length, y / length, z / length};
}

template struct Quaternion<float>;
template struct Quaternion<double>;
template Quaternion<float> operator*(const Quaternion<float>&, const Quaternion<float>&);
template Quaternion<double> operator*(const Quaternion<double>&, const Quaternion<double>&);
} // namespace MATH
