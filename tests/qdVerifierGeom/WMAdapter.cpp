#include "qdVerifierGeom/WMAdapter.h"

#include "foundation/qdException.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

namespace
{
using Points = std::vector<cadcam::qdTPoint3d<double>>;

Points GetSolidHull(const Points& points)
{
    Points triangles{{9, 9, 9}};
    WMAdapter::ConvexHull3d(points, triangles, 0.0);
    return triangles;
}

TEST(ConvexHull, WrapsTrianglesAroundSolidPoints)
{
    const Points triangles = GetSolidHull({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0.1, 0.1, 0.1}, {0, 0, 1}});
    ASSERT_EQ(triangles.size(), 12u);
    double volume = 0;
    for (std::size_t i = 0; i < triangles.size(); i += 3)
        volume += Dot(triangles[i], Cross(triangles[i + 1], triangles[i + 2])) / 6;
    EXPECT_NEAR(volume, 1.0 / 6, 1e-15) << "counter-clockwise seen from outside";
    EXPECT_EQ(triangles[0], Points::value_type{}) << "the lowest index comes first";
}

TEST(ConvexHull, IsEmptyForPointsWithoutExtent)
{
    EXPECT_TRUE(GetSolidHull(Points{}).empty());
    EXPECT_TRUE(GetSolidHull({{1, 2, 3}}).empty());
    EXPECT_TRUE(GetSolidHull({{0, 0, 0}, {1, 1, 1}, {2, 2, 2}, {5, 5, 5}}).empty());
    EXPECT_TRUE(GetSolidHull({{0, 0, 5}, {1, 0, 5}, {1, 1, 5}, {0, 1, 5}, {0.3, 0.4, 5}}).empty());

    // As good as flat: the library would end the process over some of these.
    std::mt19937 random(1);
    std::uniform_real_distribution<double> number(-1, 1);
    for (int i = 0; i < 300; ++i)
    {
        Points points(20);
        for (auto& p : points)
            p = {number(random), number(random), 1e-7 * number(random)};
        EXPECT_TRUE(GetSolidHull(points).empty());
    }
}

TEST(ConvexHull, RefusesPointsThatAreNotFinite)
{
    EXPECT_THROW(GetSolidHull({{0, 0, std::nan("")}}), misc::qdException);
}
} // namespace
