/*
 * Builds rotations from axes, directions and matrices, blends them, and converts them back. Turns
 * between directions share one helper working in double, and the interpolations fall back to a
 * normalised straight blend where a division by a tiny sine would lose precision. Most formulas
 * expect quaternions of length 1, so chained products should go through MultiplyNormalized.
 */
#include "qdverifiermath/Quaternion.h"

#include "qdverifiermath/MATH.h"
#include "qdverifiermath/TMatrix4.h"
#include "qdverifiermath/TVector3.h"

#include <cmath>

namespace MATH
{
namespace
{
using DoubleVector = cadcam::qdTPoint3d<double>;

/// The shortest turn between two directions; about the given axis when they are opposite. In double, since the sum of
/// nearly opposite vectors keeps few digits.
template <class T>
Quaternion<T> Turn(const DoubleVector& from, const DoubleVector& to, const DoubleVector& halfTurnAxis)
{
    constexpr double kOpposite = 1e-6;
    const DoubleVector start = Normalized(from);
    const DoubleVector sum = start + Normalized(to);
    const bool isOpposite = Length(sum) <= kOpposite;
    // With the direction half way, the dot product is the cosine of half the angle and the cross
    // product is the axis times its sine. From +Z to +X this gives w = 0.707 and y = 0.707, a
    // quarter turn about +Y.
    const DoubleVector halfWay = Normalized(sum);
    const DoubleVector part = isOpposite ? Normalized(halfTurnAxis) : Cross(start, halfWay);
    // A scalar part of 0 makes it a half turn.
    return {isOpposite ? T(0) : T(Dot(start, halfWay)), T(part.x), T(part.y), T(part.z)};
}
} // namespace

template <class T>
Quaternion<T> Quaternion<T>::operator*(const Quaternion& b) const
{
    return {w * b.w - x * b.x - y * b.y - z * b.z, w * b.x + b.w * x + y * b.z - z * b.y,
        w * b.y + b.w * y + z * b.x - x * b.z, w * b.z + b.w * z + x * b.y - y * b.x};
}

template <class T>
Quaternion<T> Quaternion<T>::FromAxisAngle(T angle, const Vector& axis)
{
    constexpr T kShortestAxis = T(1e-5);
    const T length = Length(axis);
    // Negated so that a NaN length gives the identity too.
    if (!(length >= kShortestAxis))
        return {};
    const double half = angle * 0.5;
    // Dividing by the length here normalises the axis in the same step.
    const Vector part = axis * (T(SinDeg(half)) / length);
    return {T(CosDeg(half)), part.x, part.y, part.z};
}

template <class T>
Quaternion<T> Quaternion<T>::FromDirection(const Vector& direction, T extraAngle)
{
    const Quaternion tilt = Turn<T>({0, 0, 1}, DoubleVector(direction), {1, 0, 0});
    // The extra turn is the right factor, so it happens first, while the tool axis is still +Z.
    return extraAngle == 0 ? tilt : MultiplyNormalized(tilt, FromAxisAngle(extraAngle, {0, 0, 1}));
}

template <class T>
Quaternion<T> Quaternion<T>::FromVectorToVector(const Vector& from, const Vector& to)
{
    const DoubleVector start(from);
    constexpr double kAlongX = 0.999;
    // The cross product with X would nearly vanish for a start within about 2.6 degrees of the X
    // axis, so Y takes its place there.
    const bool isAlongX = std::abs(start.x) > kAlongX * Length(start);
    return Turn<T>(start, DoubleVector(to), Cross(start, isAlongX ? DoubleVector{0, 1, 0} : DoubleVector{1, 0, 0}));
}

template <class T>
Quaternion<T> Quaternion<T>::FromRotationMatrix(const Verifier::math::TMatrix3<T>& m)
{
    using Verifier::Math::Sqrt;
    const T trace = m[0][0] + m[1][1] + m[2][2];
    if (trace > 0)
    {
        // For a rotation the trace is 4w² - 1, so s is 2w, and r = 1 / (4w) turns the differences,
        // such as 4wx, into components.
        const T s = Sqrt(trace + 1);
        const T r = T(0.5) / s;
        return {s / 2, (m[2][1] - m[1][2]) * r, (m[0][2] - m[2][0]) * r, (m[1][0] - m[0][1]) * r};
    }

    // Around the largest component, which is the safest one to divide by.
    const int i = m[1][1] > m[0][0] ? (m[1][1] > m[2][2] ? 1 : 2) : (m[0][0] > m[2][2] ? 0 : 2);
    const int j = (i + 1) % 3;
    const int k = (j + 1) % 3;
    // Here s is twice component i. A half turn about X has the diagonal 1, -1, -1, so s = 2, x = 1
    // and w = 0.
    const T s = Sqrt(m[i][i] - m[j][j] - m[k][k] + 1);
    const T r = T(0.5) / s;
    Vector part;
    part[i] = s / 2;
    part[j] = (m[i][j] + m[j][i]) * r;
    part[k] = (m[i][k] + m[k][i]) * r;
    return {(m[k][j] - m[j][k]) * r, part.x, part.y, part.z};
}

template <class T>
Quaternion<T> Quaternion<T>::Nlerp(const Quaternion& a, const Quaternion& b, T t)
{
    const T s = 1 - t;
    const Quaternion between{s * a.w + t * b.w, s * a.x + t * b.x, s * a.y + t * b.y, s * a.z + t * b.z};
    // A rotation and its negation cancel at t = 0.5; the threshold then gives the identity instead
    // of a division by 0. No sign is chosen here, so a caller wanting the shorter way flips one
    // first, as Slerp does.
    return between.Normalized(Verifier::Math::Epsilon<T>());
}

template <class T>
Quaternion<T> Quaternion<T>::Slerp(const Quaternion& q0, const Quaternion& q1, T t)
{
    // Both signs mean the same rotation; the nearer one gives the shorter way.
    const T product = q0.w * q1.w + q0.x * q1.x + q0.y * q1.y + q0.z * q1.z;
    const Quaternion target = product > 0 ? q1 : Quaternion{-q1.w, -q1.x, -q1.y, -q1.z};
    // Rounding can push the product above 1. As its absolute value is taken, the angle is at most
    // π/2.
    const T angle = AcosClamped(std::abs(product));
    if (angle <= Verifier::Math::Epsilon<T>())
        return Nlerp(q0, target, t);

    const T whole = Sin(angle);
    // The weights keep the length at 1: for an angle of 60 degrees and t = 0.5 both are 0.5 /
    // 0.866 = 0.577.
    const T a = Sin(angle - angle * t) / whole;
    const T b = Sin(angle * t) / whole;
    return {a * q0.w + b * target.w, a * q0.x + b * target.x, a * q0.y + b * target.y, a * q0.z + b * target.z};
}

template <class T>
Quaternion<T> Quaternion<T>::Pow(T t) const
{
    constexpr T kShortest = std::is_same_v<T, float> ? T(1e-6) : T(1e-24);
    const Vector part{x, y, z};
    const T square = Dot(part, part);
    // The limit applies to the squared length. Below it the axis is too uncertain to divide by, so
    // the result is blended from the identity.
    if (!(square > kShortest))
        return Nlerp({}, *this, t);
    const T length = std::sqrt(square);
    // Half the angle of the rotation, scaled by t; the result is rebuilt from it with length 1.
    const T angle = std::atan2(length, w) * t;
    const Vector turned = part / length * Sin(angle);
    return {Cos(angle), turned.x, turned.y, turned.z};
}

template <class T>
typename Quaternion<T>::Vector Quaternion<T>::Log() const
{
    constexpr T kShortest = T(1e-12);
    const Vector part{x, y, z};
    const T square = Dot(part, part);
    if (square <= kShortest)
        return {};
    const T length = std::sqrt(square);
    // A quarter turn about Z has w = z = 0.707 and gives (0, 0, 0.785), which is π/4 along Z.
    return part / length * std::atan2(length, w);
}

template <class T>
Quaternion<T> Quaternion<T>::MultiplyNormalized(const Quaternion& a, const Quaternion& b)
{
    return (a * b).Normalized();
}

template <class T>
Verifier::math::TMatrix3<T> Quaternion<T>::ToRotationMatrix() const
{
    // Right only at length 1, whereas Rotate would scale the vector by the squared length.
    return {{1 - 2 * (y * y + z * z), 2 * (x * y - w * z), 2 * (x * z + w * y)},
        {2 * (x * y + w * z), 1 - 2 * (x * x + z * z), 2 * (y * z - w * x)},
        {2 * (x * z - w * y), 2 * (y * z + w * x), 1 - 2 * (x * x + y * y)}};
}

template <class T>
Verifier::math::TMatrix4<T> Quaternion<T>::ToRotationMatrix4() const
{
    const Verifier::math::TMatrix3<T> m = ToRotationMatrix();
    Verifier::math::TMatrix4<T> matrix;
    // Fills the first three rows; the last one stays as the matrix was constructed.
    for (int row = 0; row < 3; ++row)
        matrix[row] = {m[row].x, m[row].y, m[row].z, 0};
    return matrix;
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
    // Negated so that a NaN length gives the identity, as the null quaternion does.
    if (!(length > threshold))
        return {};
    return {w / length, x / length, y / length, z / length};
}

template struct Quaternion<float>;
template struct Quaternion<double>;
} // namespace MATH
