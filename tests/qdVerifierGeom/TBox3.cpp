/*
 * Checks aligned and oriented boxes: corner orders, intersection, the bounds of an overlap and the
 * shortest way out of it. Fixed cases have results that can be worked out by hand, while random
 * pairs from a seeded generator check properties that must hold for each pair. An oriented box
 * consists of a centre, half extents and a rotation from its own axes to the global ones, and
 * several expected values are given in those own axes.
 */
#include "qdVerifierGeom/TBox3.h"

#include "platform/qdDebugOutput.h"
#include "qdverifiermath/Quaternion.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>
#include <string>

namespace
{
using namespace Verifier::geom;
using Verifier::math::TMatrix3;
using Quaternion = MATH::Quaternion<double>;
using Vector = Verifier::math::TVector3<double>;
using Box = TBox3<double>;
using Bounds = TAlignedBox3<double>;

void ExpectNear(const Bounds& a, const Bounds& b)
{
    EXPECT_LT(Length(a.min - b.min), 1e-9);
    EXPECT_LT(Length(a.max - b.max), 1e-9);
}

TEST(TAlignedBox3, ListsItsCornersInThreeOrders)
{
    // Sizes 1, 2 and 4 give each corner its own sum from 0 to 7: a sum of 5 can only be x = 1, y =
    // 0, z = 4.
    const TAlignedBox3<float> box{{0, 0, 0}, {1, 2, 4}};
    const struct
    {
        CornerOrder order;
        std::array<float, 8> sums; ///< x + y + z tells which corner it is
    } cases[] = {
        {CornerOrder::TwoQuads, {0, 1, 3, 2, 4, 5, 7, 6}},
        {CornerOrder::LastAxisFastest, {0, 4, 2, 6, 1, 5, 3, 7}},
        {CornerOrder::FirstAxisFastest, {0, 1, 2, 3, 4, 5, 6, 7}},
    };
    std::array<Verifier::math::TVector3<float>, 8> corners;
    for (const auto& c : cases)
    {
        box.GetCorners(corners, c.order);
        for (int k = 0; k < 8; ++k)
            EXPECT_EQ(corners[k].x + corners[k].y + corners[k].z, c.sums[k]);
    }
    const auto kept = corners;
    std::wstring output;
    platform::SetDebugOutputSink([&output](std::wstring_view text) { output += text; });
    // The cast makes a value outside the three orders. The corners must then keep what the last
    // valid call wrote.
    box.GetCorners(corners, static_cast<CornerOrder>(3));
    // The sink holds a reference to the local string, so it has to go before the string does.
    platform::SetDebugOutputSink({});
    EXPECT_EQ(corners, kept);
    EXPECT_NE(output, L"") << "an order that doesn't exist is reported";
}

TEST(TBox3, TouchingBoxesIntersect)
{
    const TBox3<float> box{{0, 0, 0}, {1, 1, 1}, {}};
    TBox3<float> other{{2, 0, 0}, {1, 1, 1}, {}};
    EXPECT_TRUE(TestIntersection(box, other));
    // The half extents add up to 2, so the next float above 2 already parts the boxes.
    other.center.x = std::nextafter(2.0f, 3.0f);
    EXPECT_FALSE(TestIntersection(box, other));
    // A default aligned box is not valid and meets nothing, although the other box lies around the
    // origin.
    EXPECT_FALSE(TestIntersection(TAlignedBox3<float>(), box));
}

/// Two edges that pass each other: only the product of their directions parts the boxes.
TEST(TBox3, SeparatesCrossedEdges)
{
    const Box box{{0, 0, 0}, {1, 1, 1}, Quaternion::FromAxisAngle(45, {1, 0, 0}).ToRotationMatrix()};
    const TMatrix3<double> turned = Quaternion::FromAxisAngle(45, {0, 1, 0}).ToRotationMatrix();
    // The edges face each other at 1.414 from their centres, so they part at 2.828. Along a face
    // normal of the first box the centres are only 2.83 * 0.707 = 2.0 apart while the boxes reach
    // 1 + 1.707, so that axis doesn't part them.
    EXPECT_FALSE(TestIntersection(box, Box{{0, 0, 2.83}, {1, 1, 1}, turned}));
    EXPECT_TRUE(TestIntersection(box, Box{{0, 0, 2.82}, {1, 1, 1}, turned}));
}

TEST(TBox3, BoundsTheOverlap)
{
    const TMatrix3<double> turned = Quaternion::FromAxisAngle(30, {1, 2, 3}).ToRotationMatrix();
    const Box large{{1, 2, 3}, {5, 6, 7}, turned};
    // Each result is measured from the centre of its own box along that box's axes. A box with
    // itself therefore gives minus to plus its half extents, whatever its centre and rotation.
    const auto [itself, same] = ComputeOverlapBounds(large, large);
    ExpectNear(itself, {-large.extent, large.extent});
    ExpectNear(same, itself);

    const Box small{{1, 2, 4}, {0.5, 0.25, 0.125}, {}};
    const auto [inLarge, inSmall] = ComputeOverlapBounds(large, small);
    ExpectNear(inSmall, {-small.extent, small.extent});
    // The small box lies wholly inside, so its centre, brought into the large box's axes, is the
    // middle of the bounds. The transposed rotation is the inverse one.
    EXPECT_LT(Length(inLarge.GetCenter() - turned.GetTransposed() * (small.center - large.center)), 1e-9);

    // A bar that sticks out on both sides.
    const auto [inBar, inPlate] = ComputeOverlapBounds(Box{{0, 0, 0}, {9, 1, 1}, {}}, Box{{4, 0, 0}, {2, 3, 3}, {}});
    // The plate covers x from 2 to 6. Seen from its own centre at 4, the same stretch runs from -2
    // to 2.
    ExpectNear(inBar, {{2, -1, -1}, {6, 1, 1}});
    ExpectNear(inPlate, {{-2, -1, -1}, {2, 1, 1}});

    EXPECT_FALSE(ComputeOverlapBounds(small, Box{{9, 9, 9}, {1, 1, 1}, turned}).first.IsValid());
}

// Draws boxes from a generator with a fixed seed. Each draw moves the generator on, so an added or
// reordered draw changes all later boxes; every test makes its own object and starts from the same
// seed.
class RandomBoxes
{
public:
    /// Every coordinate from -1 to 1.
    Vector DrawVector() { return {DrawNumber(), DrawNumber(), DrawNumber()}; }

    Box DrawBox()
    {
        const Vector e = DrawVector();
        // The added 0.1 keeps each half extent between 0.1 and 1.1, so no box is flat.
        return {DrawVector(), {std::abs(e.x) + 0.1, std::abs(e.y) + 0.1, std::abs(e.z) + 0.1},
            Quaternion::FromAxisAngle(180 * DrawNumber(), DrawVector()).ToRotationMatrix()};
    }

private:
    double DrawNumber() { return std::uniform_real_distribution<double>(-1, 1)(m_random); }

    std::mt19937 m_random{7};
};

TEST(TBox3, ReachesItsPeakOnlyInTheColumnThatHoldsIt)
{
    const float half = std::sqrt(0.5f);
    const TBox3<float> roof{{0, 0, 0}, {1, 5, 1}, {{half, 0, half}, {0, 1, 0}, {-half, 0, half}}};
    const auto getHeights = [&roof](Verifier::Range<float> x, Verifier::Range<float> y) {
        // The ridge lies at z = 1.414, so a column from -9 to 9 doesn't cut it and only x and y
        // decide the heights.
        return OrientedBoxColumnExtent(roof, {{x.first, y.first, -9}, {x.last, y.last, 9}});
    };
    EXPECT_NEAR(getHeights({-0.1f, 0.1f}, {0, 1}).last, std::sqrt(2.0f), 1e-5);
    EXPECT_NEAR(getHeights({0.5f, 0.7f}, {0, 1}).last, std::sqrt(2.0f) - 0.5f, 1e-5);
    EXPECT_TRUE(getHeights({1.5f, 2}, {0, 1}).IsEmpty());
    EXPECT_TRUE(getHeights({0, 1}, {5.1f, 6}).IsEmpty());
}

TEST(TBox3, OverlapBoundsHoldEverySharedPoint)
{
    RandomBoxes random;
    for (int i = 0; i < 300; ++i)
    {
        const Box a = random.DrawBox();
        const Box b = random.DrawBox();
        const auto [inA, inB] = ComputeOverlapBounds(a, b);
        for (int k = 0; k < 100; ++k)
        {
            const Vector u = random.DrawVector();
            const Vector local{u.x * a.extent.x, u.y * a.extent.y, u.z * a.extent.z};
            // Takes the point from the axes of the first box to global ones and on into those of
            // the second, where a plain range test tells whether it is shared.
            const Vector there = b.rotation.GetTransposed() * (a.center + a.rotation * local - b.center);
            if (Bounds{-b.extent, b.extent}.Contains(there))
            {
                EXPECT_TRUE(inA.Contains(local));
                EXPECT_TRUE(inB.Contains(there));
            }
        }
    }
}

TEST(TBox3, LeastOverlapIsTheShortestWayOut)
{
    RandomBoxes random;
    int apartCount = 0;
    for (int i = 0; i < 300; ++i)
    {
        const Box a = random.DrawBox();
        const Box b = random.DrawBox();
        const bool doMeet = TestIntersection(a, b);
        // The depth is negative when the boxes are apart; its size is then the gap along the
        // direction.
        const auto [depth, direction] = FindLeastOverlap(a, b);
        const auto doMeetAfter = [&](const Vector& way) {
            return TestIntersection(a, Box{b.center + way, b.extent, b.rotation});
        };
        EXPECT_EQ(depth >= 0, doMeet);
        EXPECT_NEAR(Length(direction), 1, 1e-12);
        // Moves the second box just past the depth. Boxes that met are then parted, and boxes that
        // were apart approach by slightly less than their gap.
        EXPECT_FALSE(doMeetAfter(direction * (depth + 1e-9)));
        // No shorter move may change the answer, in whatever direction: boxes that meet still
        // meet, and separate ones stay separate.
        for (int k = 0; k < 100; ++k)
            EXPECT_EQ(doMeetAfter(Normalized(random.DrawVector()) * (depth * 0.999)), doMeet) << "a shorter way";
        apartCount += !doMeet;
    }
    // Makes sure that both meeting and separate pairs are well represented among the 300.
    EXPECT_GT(apartCount, 30);
    EXPECT_LT(apartCount, 270);

    const Box bar{{0, 0, 0}, {9, 1, 2}, {}};
    // Along its axes the bar overlaps itself by 18, 2 and 4, and the least counts. The next box is
    // 12 away with reaches of 9 and 1, which leaves a gap of 2.
    EXPECT_EQ(FindLeastOverlap(bar, bar).depth, 2);
    EXPECT_EQ(FindLeastOverlap(bar, Box{{-12, 0, 0}, {1, 1, 1}, {}}).depth, -2);
    EXPECT_EQ(FindLeastOverlap(bar, Box{{-12, 0, 0}, {1, 1, 1}, {}}).direction, (Vector{-1, 0, 0}));
}

TEST(TBox3, IsMadeOfAnAlignedOne)
{
    const TMatrix3<float> turned = MATH::Quaternion<float>::FromAxisAngle(30, {1, 2, 3}).ToRotationMatrix();
    const TBox3<float> box = OrientedBoxFromAlignedBox({{0, 0, 0}, {2, 4, 6}}, turned);
    // The box turns about its own centre, so the centre stays at (1, 2, 3) and the half extents
    // are half of the sizes.
    EXPECT_EQ(box, (TBox3<float>{{1, 2, 3}, {1, 2, 3}, turned}));
    // An aligned box that isn't valid gives a default box, and the rotation is dropped.
    EXPECT_EQ(OrientedBoxFromAlignedBox({}, turned), TBox3<float>());
}
} // namespace
