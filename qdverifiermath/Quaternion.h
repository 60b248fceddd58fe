#pragma once

#include "qdverifiermath/qdTPoint3d.h"

namespace MATH
{
/// A rotation, scalar part first; `T` is `float` or `double`.
template <class T>
struct QD_API Quaternion
{
    using Vector = cadcam::qdTPoint3d<T>;

    T w = 1;
    T x = 0;
    T y = 0;
    T z = 0;

    /// Right-handed, in degrees; an axis shorter than 1e-5 gives the identity.
    static Quaternion FromAxisAngle(T angle, const Vector& axis);

    /// Turns +Z into the direction, after a turn about Z by the extra angle in degrees. For -Z it is a half turn about
    /// X.
    static Quaternion FromDirection(const Vector& direction, T extraAngle = 0);

    /// The rotation b followed by a, without the length that rounding adds.
    static Quaternion MultiplyNormalized(const Quaternion& a, const Quaternion& b);

    Vector Rotate(const Vector& v) const;
    Quaternion Conjugated() const { return {w, -x, -y, -z}; }
    T GetLength() const;

    /// The identity when the length doesn't exceed the threshold.
    Quaternion Normalized(T threshold = 0) const;

    friend bool operator==(const Quaternion&, const Quaternion&) = default;
};

template <class T>
Quaternion<T> operator*(const Quaternion<T>& a, const Quaternion<T>& b);

extern template struct Quaternion<float>;
extern template struct Quaternion<double>;
} // namespace MATH
