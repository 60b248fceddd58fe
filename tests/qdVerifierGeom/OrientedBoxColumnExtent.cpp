/*
 * Checks the lowest and highest z that an oriented box reaches over a rectangle in x and y. Random
 * boxes are compared with clipping the same box by a tall aligned one, a second way to the same
 * answer. A box on its edge then gives heights that can be worked out by hand.
 */
#include "qdVerifierGeom/OrientedBoxColumnExtent.h"

#include "qdverifiermath/Quaternion.h"

#include <gtest/gtest.h>

#include <random>

namespace
{
using namespace Verifier::geom;
using Verifier::Range;
using Verifier::math::TMatrix3;
using Verifier::math::TVector3;

/// Compares with the bounds of what the box and a tall aligned box have in common.
TEST(OrientedBoxColumnExtent, FindsTheHeightsOverRectangles)
{
    std::mt19937 random(5);
    const auto number = [&](float from, float to) { return std::uniform_real_distribution<float>(from, to)(random); };
    int hits = 0;
    for (int run = 0; run < 3000; ++run)
    {
        const auto quaternion = MATH::Quaternion<float>::FromAxisAngle(
            run % 4 ? number(0, 3) : 0, {number(-1, 1), number(-1, 1), number(0.1f, 1)});
        const auto column = [&](const cadcam::qdTPoint3d<float>& axis)
        {
            const auto p = quaternion.Rotate(axis);
            return TVector3<float>{p.x, p.y, p.z};
        };
        // The turned axes go in as rows; transposing makes them the columns, so that the matrix
        // maps local to global.
        const TMatrix3<float> rotation =
            TMatrix3<float>{column({1, 0, 0}), column({0, 1, 0}), column({0, 0, 1})}.GetTransposed();
        const TBox3<float> box{
            {number(-5, 5), number(-5, 5), 30}, {number(0, 6), number(0, 6), number(0, 6)}, rotation};

        const float x = number(-10, 10);
        const float y = number(-10, 10);
        const float width = run % 5 ? number(0, 4) : 0;
        // Half extents up to 6 reach at most 10.4 from the centre at z = 30, so the column's ends
        // at 0 and 60 never cut the box.
        const TAlignedBox3<float> column3{{x, y, 0}, {x + width, y + 2, 60}};
        const TAlignedBox3<float> expected = ClipAlignedBoxByOrientedBox(column3, box);
        const Range<float> heights = OrientedBoxColumnExtent(box).GetHeights({x, x + width}, {y, y + 2});
        ASSERT_EQ(heights.IsEmpty(), !expected.IsValid()) << run;
        if (heights.IsEmpty())
            continue;
        ++hits;
        ASSERT_NEAR(heights.first, expected.min.z, 1e-3) << run;
        ASSERT_NEAR(heights.last, expected.max.z, 1e-3) << run;
    }
    // Without enough hits, the comparison of heights would hardly have run.
    EXPECT_GT(hits, 300);
}

TEST(OrientedBoxColumnExtent, ReachesItsPeakOnlyWhereThatIs)
{
    const float half = std::sqrt(0.5f);
    // Turned by 45 degrees about y, the box has its ridge at x = 0 and z = 1.414, and its top
    // falls by 1 per unit of x: from x = 0.5 on, 0.914 is left.
    const TBox3<float> roof{{0, 0, 0}, {1, 5, 1}, {{half, 0, half}, {0, 1, 0}, {-half, 0, half}}};
    const OrientedBoxColumnExtent extent(roof);
    EXPECT_NEAR(extent.GetHeights({-0.1f, 0.1f}, {0, 1}).last, std::sqrt(2.0f), 1e-5);
    EXPECT_NEAR(extent.GetHeights({0.5f, 0.7f}, {0, 1}).last, std::sqrt(2.0f) - 0.5f, 1e-5);
    EXPECT_TRUE(extent.GetHeights({1.5f, 2}, {0, 1}).IsEmpty());
    EXPECT_TRUE(extent.GetHeights({0, 1}, {5.1f, 6}).IsEmpty());
}
} // namespace
