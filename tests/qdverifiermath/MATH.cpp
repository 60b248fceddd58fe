#include "qdverifiermath/MATH.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace
{
constexpr double kPi = std::numbers::pi;

TEST(MATH, FollowsTheCircleInBothPrecisions)
{
    for (double x = -20; x <= 20; x += 0.0371)
    {
        EXPECT_NEAR(MATH::Sin(x), std::sin(x), 1e-15) << x;
        EXPECT_NEAR(MATH::Cos(x), std::cos(x), 1e-15) << x;
        EXPECT_NEAR(MATH::Tan(x) / std::tan(x), 1, 1e-11) << x;

        const float f = static_cast<float>(x);
        EXPECT_NEAR(MATH::Sin(f), std::sin(f), 3e-7) << x;
        EXPECT_NEAR(MATH::Cos(f), std::cos(f), 3e-7) << x;
        EXPECT_EQ(MATH::Sin(-f), -MATH::Sin(f));

        float sine;
        float cosine;
        MATH::SinCos(f, sine, cosine);
        EXPECT_EQ(sine, MATH::Sin(f));
        EXPECT_EQ(cosine, MATH::Cos(f));
    }
}

TEST(MATH, IsExactOnTheAxes)
{
    EXPECT_EQ(MATH::CosDeg(90.0), 0);
    EXPECT_EQ(MATH::SinDeg(-180.0f), 0);
    EXPECT_NE(MATH::CosDeg(450.0), 0);
    EXPECT_EQ(MATH::AcosClamped(1.0000001f), 0);
    EXPECT_EQ(MATH::AcosTol(0.9995, 0.001), 0);
}

TEST(MATH, Atan2IgnoresTheSignOfAZeroBesideX)
{
    const struct
    {
        double y, x, expected;
    } cases[] = {{-0.0, 1, 0}, {-0.0, -1, kPi}, {0, -0.0, kPi}, {-0.0, 0, -0.0}, {2, 0, kPi / 2}, {-2, -0.0, -kPi / 2}};
    for (const auto& c : cases)
    {
        EXPECT_EQ(MATH::Atan2(c.y, c.x), c.expected);
        EXPECT_EQ(std::signbit(MATH::Atan2(c.y, c.x)), std::signbit(c.expected));
    }
}

TEST(FlooredRemainder, StaysBelowTheDivisor)
{
    EXPECT_EQ(cadcam::FlooredRemainder(-30.0, 360.0), 330);
    EXPECT_EQ(cadcam::FlooredRemainder(720.0f, 360.0f), 0);
    EXPECT_EQ(cadcam::FlooredRemainder(-1e-20, 360.0), 0);
}
} // namespace
