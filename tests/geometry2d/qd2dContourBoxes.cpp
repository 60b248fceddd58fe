/*
 * Checks that empty contours add nothing to a common bounding box, and that boxes compare equal
 * within rounding.
 */
#include "geometry2d/qd2dContourBoxes.h"

#include "tests/geometry2d/GeometryTesting.h"

namespace
{
using namespace cadcam;
using Box = qd2dBoundingBox<double>;

TEST(GetContoursBoundingBox, PassesOverEmptyContours)
{
    EXPECT_FALSE(GetContoursBoundingBox({Contour(), Contour()}).IsInitialized());
    EXPECT_EQ(GetContoursBoundingBox({Contour(), MakeBullNose()}), Box({0, 0}, {5, 20}));
}

TEST(AreBoxesNearlyEqual, AllowsForRounding)
{
    const Box box({1, 2}, {3, 4});
    EXPECT_TRUE(AreBoxesNearlyEqual(box, Box({1, 2}, {3, 4 + 5e-13})));
    EXPECT_FALSE(AreBoxesNearlyEqual(box, Box({1 + 2e-12, 2}, {3, 4})));
    // Empty boxes don't count as equal, not even to each other.
    EXPECT_FALSE(AreBoxesNearlyEqual(Box(), Box()));
}
} // namespace
