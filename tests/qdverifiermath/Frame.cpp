/*
 * Checks axis-angle and direction quaternions by the vectors they turn, and frames by going there
 * and back. Angles are in degrees.
 */
#include "qdverifiermath/Frame.h"

#include <gtest/gtest.h>

namespace
{
using Frame = MATH::Frame<double>;
using Quaternion = MATH::Quaternion<double>;
using Vector = cadcam::qdTPoint3d<double>;

void ExpectNear(const Vector& a, const Vector& b)
{
    EXPECT_NEAR(a.x, b.x, 1e-12);
    EXPECT_NEAR(a.y, b.y, 1e-12);
    EXPECT_NEAR(a.z, b.z, 1e-12);
}

TEST(Quaternion, TurnsRightHanded)
{
    // The axis need not have unit length, but one as short as 1e-6 counts as none and gives the
    // identity.
    ExpectNear(Quaternion::FromAxisAngle(90, {0, 0, 2}).Rotate({1, 0, 0}), {0, 1, 0});
    EXPECT_EQ(Quaternion::FromAxisAngle(90, {0, 0, 1e-6}), Quaternion());
}

TEST(Quaternion, TurnsZIntoAnyDirection)
{
    // The angle spins about the target direction itself, so it must not move the image of z. For
    // {0, 0, -1} the axis of the turn is not determined by the two directions.
    for (const Vector& d : {Vector{0, 0, 1}, {0, 0, -1}, {1, 0, 0}, {0.36, -0.48, 0.8}, {0.6, 0, -0.8}})
        for (const double angle : {0.0, 25.0, -170.0})
            ExpectNear(Quaternion::FromDirection(d, angle).Rotate({0, 0, 1}), d);
}

TEST(Frame, UndoesItself)
{
    const Frame frame{{1, 2, 3}, Quaternion::FromAxisAngle(37, {1, -2, 0.5})};
    const Vector point{-4, 5, 6};
    ExpectNear(frame.Inverse().Transform(frame.Transform(point)), point);
    ExpectNear((frame.Inverse() * frame).Transform(point), point);
}

TEST(Frame, TellsItsRoll)
{
    // Half a turn must come back as 180, not as -180.
    for (const double roll : {0.0, 90.0, -90.0, 180.0, 33.0})
        for (const Vector& axis : {Vector{0, 0, 1}, {0.6, 0, 0.8}})
            EXPECT_NEAR((Frame{{}, Quaternion::FromDirection(axis, roll)}.GetRollAngleDegrees()), roll, 1e-9);
}
} // namespace
