/*
 * Turns a profile into a stack of truncated cones and checks that they join without gaps and add
 * up to the exact volume. Profiles that run downwards are refused, and an empty one gives no
 * shapes.
 */
#include "tools/profiles/ConvertProfileToShapes.h"

#include "tests/tools/GetErrors.h"

#include <gtest/gtest.h>

#include <numbers>

namespace
{
using namespace cadcam;
using PolyLine = qd2dPolyLine<double>;

TEST(ConvertProfileToShapes, GivesTheVolumeOfARevolvedTool)
{
    // A cylinder, a cone frustum, a step inwards and a sphere of radius 2.
    PolyLine profile({{0, 0}, {5, 0}, {5, 10}, {2, 14}, {0, 14}});
    // A thousand short lines stand in for the half circle from (0, 14) up to (0, 18).
    for (int i = 1; i <= 1000; ++i)
    {
        const double angle = i * std::numbers::pi / 1000;
        profile.AddPoint({2 * std::sin(angle), 16 - 2 * std::cos(angle)});
    }

    double volume = 0;
    double height = 0;
    for (const qdTruncatedCone<double>& shape : ConvertProfileToShapes(profile))
    {
        EXPECT_EQ(shape.GetBottomCenter().z, height);
        height = shape.GetTopCenter().z;
        volume += shape.GetVolume();
    }
    EXPECT_EQ(height, 18);
    // Over pi, the cylinder gives 25 * 10 = 250, the frustum 4 / 3 * (25 + 10 + 4) = 52 and the
    // sphere 4 / 3 * 8 = 32 / 3. Level steps add nothing.
    EXPECT_NEAR(volume / std::numbers::pi, 250 + 52 + 32. / 3, 1e-3);
}

TEST(ConvertProfileToShapes, RefusesWhatRunsDown)
{
    EXPECT_EQ(GetErrors(
                  [] {
                      ConvertProfileToShapes(PolyLine({{1, 0}, {1, 5}, {2, 4}, {2, 9}}));
                  }),
        std::vector<std::uint32_t>{2144});
    EXPECT_TRUE(ConvertProfileToShapes(PolyLine()).empty());
}
} // namespace
