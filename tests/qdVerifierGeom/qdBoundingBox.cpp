/*
 * Checks the flat and the solid bounding box, mostly for both float and double. The emptiness of a
 * box is followed through growing, shrinking, intersecting and converting to an aligned box and
 * back. Empty is a state of its own: it differs from a box without width, which still holds
 * points.
 */
#include "foundation/qdException.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierGeom/qd2dBoundingBox.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"

#include <gtest/gtest.h>

#include <cmath>

namespace
{
template <class T>
class qdBoundingBox : public testing::Test
{
};
using Numbers = testing::Types<float, double>;
TYPED_TEST_SUITE(qdBoundingBox, Numbers);

TYPED_TEST(qdBoundingBox, StartsEmptyAndGrowsAroundWhatItHolds)
{
    using Box = cadcam::qd2dBoundingBox<TypeParam>;
    Box box;
    EXPECT_FALSE(box.IsInitialized());
    EXPECT_FALSE(box.IsLine());
    EXPECT_THROW(box.GetWidth(), misc::qdException);
    EXPECT_THROW(box.GetDiagonalLength(), misc::qdException);

    // Adding an empty box changes nothing, whether the target is empty, as here, or not, as at the
    // end.
    box.Extend(Box());
    EXPECT_FALSE(box.IsInitialized());
    box.Extend({3, 4});
    EXPECT_TRUE(box.IsLine());
    // The corners come in mixed order and are sorted into (0, 0) and (1, 4). With the point (3, 4)
    // the diagonal becomes 5.
    box.Extend(Box({0, 4}, {1, 0}));
    EXPECT_EQ(box, Box({0, 0}, {3, 4}));
    EXPECT_EQ(box.GetDiagonalLength(), 5);
    box.Extend(Box());
    EXPECT_EQ(box.GetHeight(), 4);
}

TYPED_TEST(qdBoundingBox, IsEmptyWhenItShrinksToLessThanNothing)
{
    using Box = cadcam::qd3dBoundingBox<TypeParam>;
    const Box original({0, 0, 0}, {2, 4, 6});

    Box box = original;
    // Takes 1 from both ends of x, so 0 to 2 becomes 1 to 1, which is still valid.
    box.Inflate(-1, 1, 0);
    EXPECT_EQ(box, Box({1, -1, 0}, {1, 5, 6}));
    // Now x would run from 2 to 0. That empties the whole box, and growing it later doesn't bring
    // it back.
    box.Inflate(-1, 0, 0);
    EXPECT_EQ(box, Box());
    box.Inflate(1, 1, 1);
    EXPECT_EQ(box, Box());

    box = original;
    box.Intersect(Box({2, 1, 1}, {9, 9, 9}));
    EXPECT_EQ(box, Box({2, 1, 1}, {2, 4, 6})) << "boxes that touch share a face";
    box.Intersect(Box({3, 1, 1}, {9, 9, 9}));
    EXPECT_FALSE(box.IsInitialized());
}

TYPED_TEST(qdBoundingBox, StaysEmptyAsABoxOfTheEngineAndBack)
{
    using Box = cadcam::qd3dBoundingBox<TypeParam>;
    using AlignedBox = Verifier::geom::TAlignedBox3<TypeParam>;
    const AlignedBox none = Box();
    EXPECT_FALSE(none.IsValid());
    EXPECT_EQ(Box(none), Box());
    // The lowest z of 5 is above the highest of 4, so the box holds nothing.
    EXPECT_EQ(Box(AlignedBox{{0, 0, 5}, {9, 9, 4}}), Box()) << "boxes without a common point had left it";
    const AlignedBox flat = Box({1, 2, 3}, {1, 5, 4});
    EXPECT_EQ(Box(flat), Box({1, 2, 3}, {1, 5, 4}));
}

TEST(qdBoundingBox, ForgetsNothingWhenACoordinateIsNoNumber)
{
    cadcam::qd2dBoundingBox<float> box({0, 0}, {1, 1});
    // Each coordinate counts by itself: the NaN leaves x alone while y still grows to 2.
    box.Extend({NAN, 2});
    EXPECT_EQ(box.GetMinX(), 0);
    EXPECT_EQ(box.GetMaxY(), 2);
}
} // namespace
