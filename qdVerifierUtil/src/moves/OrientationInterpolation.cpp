/*
 * Gives the orientation at a part t of the way between two others, t from 0 to 1.
 * SwingTwistInterpolate splits the way into a swing of the tool axis and a turn about it;
 * SlerpWithThreshold weighs the two quaternions directly and takes the simpler Nlerp when they are
 * close.
 */
#include "qdVerifierUtil/src/moves/OrientationInterpolation.h"

#include "qdverifiermath/MATH.h"
#include "qdverifiermath/TVector3.h"

namespace VerifierUtil
{
namespace
{
using Quaternion = MATH::Quaternion<float>;
using Vector = Quaternion::Vector;

constexpr Vector kX{1, 0, 0};
constexpr Vector kZ{0, 0, 1};

/// About an axis of length 1, in radians.
Quaternion Turn(const Vector& axis, float angle)
{
    const Vector part = axis * MATH::Sin(angle / 2);
    return {MATH::Cos(angle / 2), part.x, part.y, part.z};
}
} // namespace

Quaternion SwingTwistInterpolate(const Quaternion& start, const Quaternion& end, float t)
{
    if (start == end)
        return start;

    const Vector axis = Normalized(start.Rotate(kZ));
    const Quaternion swing = Quaternion::FromVectorToVector(axis, end.Rotate(kZ));
    // Undoing the swing brings the end's tool axis back onto the start's, so what still differs
    // between the two X directions is the twist alone.
    const Vector unswungX = swing.Conjugated().Rotate(end.Rotate(kX));
    const float twist = Verifier::math::SignedAngleAroundAxis(start.Rotate(kX), unswungX, axis);
    // Works from right to left: start, then the twist about its tool axis, then the swing. At t =
    // 1 this gives the end orientation.
    return Quaternion::MultiplyNormalized(swing.Pow(t), Turn(axis, twist * t) * start);
}

Quaternion SlerpWithThreshold(const Quaternion& start, const Quaternion& end, float t, float threshold)
{
    constexpr float kEnd = 1e-6f;
    if (t <= kEnd || start == end)
        return start;
    if (t >= 1 - kEnd)
        return end;

    // Both signs mean the same rotation; the nearer one gives the shorter way.
    const float product = start.w * end.w + start.x * end.x + start.y * end.y + start.z * end.z;
    const Quaternion target = product < 0 ? Quaternion{-end.w, -end.x, -end.y, -end.z} : end;
    // For unit quaternions and a threshold up to 1, equal rotations end here, so the sine that
    // divides below isn't 0.
    if (std::abs(product) >= threshold)
        return Quaternion::Nlerp(start, target, t);

    const float angle = MATH::AcosClamped(std::abs(product));
    const float whole = MATH::Sin(angle);
    const float a = MATH::Sin((1 - t) * angle) / whole;
    const float b = MATH::Sin(t * angle) / whole;
    return {
        a * start.w + b * target.w, a * start.x + b * target.x, a * start.y + b * target.y, a * start.z + b * target.z};
}
} // namespace VerifierUtil
