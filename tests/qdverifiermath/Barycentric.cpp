/*
 * Checks barycentric weights in the plane by putting the point together again from them, and
 * checks interpolation with given weights against exact results.
 */
#include "qdverifiermath/Barycentric.h"

#include <gtest/gtest.h>

#include <limits>

namespace
{
using Point = cadcam::qdTPoint2d<float>;

TEST(Barycentric, WeighsTheCorners)
{
    // The second point lies outside and has the weights -3.5, 2.25 and 2.25, so negative weights
    // are valid. In the third case products of the coordinates lie near 5000, where floats are
    // about 0.0005 apart, while twice the area is 0.00001.
    const struct
    {
        Point p, a, b, c;
    } cases[] = {
        {{1, 1}, {0, 0}, {4, 0}, {0, 4}}, {{9, 9}, {0, 0}, {4, 0}, {0, 4}}, // outside
        {{100.005f, 50.0005f}, {100, 50}, {100.01f, 50}, {100, 50.001f}},   // too thin for floats
    };
    for (const auto& c : cases)
    {
        float wa, wb, wc;
        ASSERT_TRUE(MATH::GetBarycentricCoordinates2d(c.p, c.a, c.b, c.c, wa, wb, wc));
        EXPECT_NEAR(wa + wb + wc, 1, 1e-6);
        EXPECT_LT(Length(c.a * wa + c.b * wb + c.c * wc - c.p), 1e-5);
    }
}

TEST(Barycentric, RefusesCornersOnOneLine)
{
    float wa = 7, wb = 7, wc = 7;
    EXPECT_FALSE(MATH::GetBarycentricCoordinates2d({1, 0}, {0, 0}, {1, 1}, {3, 3}, wa, wb, wc));
    const float infinity = std::numeric_limits<float>::infinity();
    EXPECT_FALSE(MATH::GetBarycentricCoordinates2d({1, 0}, {infinity, 0}, {1, 1}, {3, 3}, wa, wb, wc));
    // A refusal leaves the outputs alone: 7 + 7 + 7 = 21.
    EXPECT_EQ(wa + wb + wc, 21);
}

TEST(Barycentric, InterpolatesNearlyEqualHeightsExactly)
{
    EXPECT_EQ(MATH::InterpolateBarycentric(0, 1, 2, 0.25f, 0.25f, 0.5f), 1.25f);
    // Large weights that cancel each other: a float sum keeps nothing of the difference.
    EXPECT_EQ(MATH::InterpolateBarycentric(1000.0001f, 1000.0001f, 1000, 16777216, -16777215, 0), 1000.0001f);
}
} // namespace
