/*
 * Compares sine, cosine and tangent with the runtime's over several turns, and pins their results
 * to the bit for chosen angles. The other tests hold the edges: axis angles in degrees, arguments
 * at the rim of the arc cosine's domain, signed zeros, and remainders that would round up to the
 * divisor.
 */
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
        // The tangent grows without bound near its poles, so the quotient is compared instead of
        // the difference.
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

TEST(MATH, FixesEveryBit)
{
    // Worked out by hand with one rounding a step; the runtime's functions differ in the last digit.
    const struct
    {
        double angle;
        float sineFloat, cosineFloat;
        double sine, cosine, tangent;
    } cases[] = {
        {-2.5, -0.598472178f, -0.801143587f, -0.5984721441039564, -0.8011436155469337, 0.7470222972386602},
        {4.2, -0.871575713f, -0.490260988f, -0.8715757724135881, -0.4902608213406995, 1.7777797745088415},
        {7.3, 0.850436747f, 0.52607733f, 0.8504366206285645, 0.5260775173811054, 1.6165614239934991},
    };
    for (const auto& c : cases)
    {
        EXPECT_EQ(MATH::Sin(static_cast<float>(c.angle)), c.sineFloat);
        EXPECT_EQ(MATH::Cos(static_cast<float>(c.angle)), c.cosineFloat);
        EXPECT_EQ(MATH::Sin(c.angle), c.sine);
        EXPECT_EQ(MATH::Cos(c.angle), c.cosine);
        EXPECT_EQ(MATH::Tan(c.angle), c.tangent);
    }
}

TEST(MATH, IsExactOnTheAxes)
{
    EXPECT_EQ(MATH::CosDeg(90.0), 0);
    EXPECT_EQ(MATH::SinDeg(-180.0f), 0);
    // 450 degrees points the same way as 90 yet gives no exact zero; reduce the angle first where
    // that matters.
    EXPECT_NE(MATH::CosDeg(450.0), 0);
    EXPECT_EQ(MATH::AcosClamped(1.0000001f), 0);
    // The true arc cosine of 0.9995 is about 0.032, but within 0.001 of 1 the argument counts as
    // 1.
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
        // -0.0 == 0 holds, so the comparison above cannot tell the two zeros apart.
        EXPECT_EQ(std::signbit(MATH::Atan2(c.y, c.x)), std::signbit(c.expected));
    }
}

TEST(FlooredRemainder, StaysBelowTheDivisor)
{
    EXPECT_EQ(cadcam::FlooredRemainder(-30.0, 360.0), 330);
    EXPECT_EQ(cadcam::FlooredRemainder(720.0f, 360.0f), 0);
    // -1e-20 + 360 rounds to 360 itself, which is not below the divisor, so the result has to be
    // 0.
    EXPECT_EQ(cadcam::FlooredRemainder(-1e-20, 360.0), 0);
}
} // namespace
