/*
 * Checks quaternions against the matrices, angles and directions they stand for: conversion there
 * and back, powers and logarithm, interpolation, and the rotation from one direction to another.
 * The component order is w, x, y, z.
 */
#include "qdverifiermath/TMatrix4.h"
#include "qdverifiermath/TQuaternion.h"

#include <gtest/gtest.h>

#include <numbers>

namespace
{
using Quaternion = MATH::Quaternion<double>;
using Vector = cadcam::qdTPoint3d<double>;

// Compares components, so q and -q differ here although they turn alike; the tested functions must
// hit the sign too.
void ExpectNear(const Quaternion& a, const Quaternion& b)
{
    EXPECT_NEAR(a.w, b.w, 1e-12);
    EXPECT_NEAR(a.x, b.x, 1e-12);
    EXPECT_NEAR(a.y, b.y, 1e-12);
    EXPECT_NEAR(a.z, b.z, 1e-12);
}

TEST(Quaternion, BecomesAMatrixAndBack)
{
    // The half turns have no scalar part, so each of them goes through another element of the diagonal.
    for (const Quaternion& q :
        {Quaternion{}, Quaternion::FromAxisAngle(100, {1, 2, 3}), Quaternion::FromAxisAngle(180, {5, 1, 1}),
            Quaternion::FromAxisAngle(180, {1, 5, 1}), Quaternion::FromAxisAngle(180, {1, 1, 5})})
    {
        ExpectNear(Quaternion::FromRotationMatrix(q.ToRotationMatrix()), q);
        const Vector v{3, -1, 2};
        EXPECT_LT(Length(q.ToRotationMatrix4().TransformPoint(v) - q.Rotate(v)), 1e-12);
    }
}

TEST(Quaternion, TurnsByAPartOfItsAngle)
{
    const Vector axis{0, 0.6, 0.8};
    const Quaternion q = Quaternion::FromAxisAngle(120, axis);
    ExpectNear(q.Pow(0.25), Quaternion::FromAxisAngle(30, axis));
    ExpectNear(q.Pow(0), {});
    // The identity has no axis to take a power about, and still has to give the identity.
    ExpectNear(Quaternion().Pow(7), {});
    // The logarithm holds half the angle: 120 degrees give pi / 3 along the axis.
    EXPECT_LT(Length(q.Log() - axis * (std::numbers::pi / 3)), 1e-12);
}

TEST(Quaternion, SlerpTakesTheShortWay)
{
    const Quaternion a = Quaternion::FromAxisAngle(20, {1, 0, 0});
    const Quaternion b = Quaternion::FromAxisAngle(80, {1, 0, 0});
    ExpectNear(Quaternion::Slerp(a, b, 0.5), Quaternion::FromAxisAngle(50, {1, 0, 0}));
    const Quaternion opposite{-a.w, -a.x, -a.y, -a.z};
    // The negated quaternion is the same rotation as a, so the interpolation must not leave a.
    ExpectNear(Quaternion::Slerp(a, opposite, 0.3), a);
    // The dot product is 0 here; a negative x shows that the second end is negated even then.
    EXPECT_LT(Quaternion::Slerp({1, 0, 0, 0}, {0, 1, 0, 0}, 0.5).x, 0) << "at a right angle it goes to the far side";
}

TEST(Quaternion, TurnsOneDirectionIntoAnother)
{
    // Floats, and nearly opposite directions, in which their sum keeps few digits.
    using Point = cadcam::qdTPoint3d<float>;
    const Point directions[] = {
        {1, 0, 0}, {-1, 0, 0}, {0, 0, -1}, {3e-4f, 0, -1}, {-0.6f, 0.8f, 0}, {0.6f, -0.8f, 1e-5f}};
    for (const Point& from : directions)
        for (const Point& to : directions)
        {
            const Point a = Normalized(from);
            const Point b = Normalized(to);
            // FromVectorToVector has to cope with a source of length 3, while RotationBetween is
            // given unit vectors.
            EXPECT_LT(Length(MATH::Quaternion<float>::FromVectorToVector(from * 3, to).Rotate(a) - b), 2e-6);
            EXPECT_LT(Length(Verifier::math::RotationBetween(a, b).Rotate(a) - b), 2e-6);
            EXPECT_LT(Length(MATH::Quaternion<float>::FromDirection(to).Rotate({0, 0, 1}) - b), 2e-6);
        }
    // From z to -z any axis across z would do; the half turn about x is the fixed choice.
    EXPECT_EQ(MATH::Quaternion<float>::FromDirection({0, 0, -1}), (MATH::Quaternion<float>{0, 1, 0, 0}));
}
} // namespace
