#pragma once

#include "qdverifiermath/qdTPoint3d.h"

namespace Verifier::math
{
template <class T>
struct TMatrix3;
template <class T>
struct TMatrix4;
} // namespace Verifier::math

namespace MATH
{
/// A rotation, scalar part first; `T` is `float` or `double`. Nothing but what says so normalises it.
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

    /// The shortest turn from one direction into another.
    static Quaternion FromVectorToVector(const Vector& from, const Vector& to);

    /// The matrix is a rotation.
    static Quaternion FromRotationMatrix(const Verifier::math::TMatrix3<T>& matrix);

    /// On the straight line between two rotations, at t within [0, 1], even when q1 lies on the far side.
    static Quaternion Nlerp(const Quaternion& q0, const Quaternion& q1, T t);

    /// The shortest way between two rotations at constant speed.
    static Quaternion Slerp(const Quaternion& q0, const Quaternion& q1, T t);

    /// The rotation b followed by this one.
    Quaternion operator*(const Quaternion& b) const;

    /// The rotation b followed by a, without the length that rounding adds.
    static Quaternion MultiplyNormalized(const Quaternion& a, const Quaternion& b);

    Vector Rotate(const Vector& v) const
    {
        const Vector q{x, y, z};
        return q * (2 * Dot(v, q)) + v * (w * w - Dot(q, q)) + Cross(q, v) * (2 * w);
    }

    /// The same axis with t times the angle.
    Quaternion Pow(T t) const;

    /// The axis, as long as half the angle in radians.
    Vector Log() const;

    Verifier::math::TMatrix3<T> ToRotationMatrix() const;
    Verifier::math::TMatrix4<T> ToRotationMatrix4() const;

    Quaternion Conjugated() const { return {w, -x, -y, -z}; }
    T GetLength() const;

    /// The identity when the length doesn't exceed the threshold.
    Quaternion Normalized(T threshold = 0) const;

    friend bool operator==(const Quaternion&, const Quaternion&) = default;
};

extern template struct Quaternion<float>;
extern template struct Quaternion<double>;
} // namespace MATH
