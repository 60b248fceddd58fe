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
} // namespace
