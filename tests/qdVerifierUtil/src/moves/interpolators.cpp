/*
 * Checks the interpolators that give the tool's frame at a time between 0 and 1, and the step
 * interpolators that divide the same moves into pieces. Linear moves, arcs given by their end and
 * arcs given by their sweep angle are compared with positions and rotations derived by other
 * means, some of them exactly. The step interpolators are run to their end by one helper, which
 * also checks that the steps join without gaps. Angles are in degrees throughout.
 */
#include "qdVerifierUtil/src/moves/qdvCutStepInterpolator.h"
#include "tests/GetError.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace VerifierUtil
{
namespace
{
using Frame = MATH::Frame<float>;
using Quaternion = MATH::Quaternion<float>;
using Point = cadcam::qdTPoint3d<float>;

constexpr float kPi = std::numbers::pi_v<float>;
constexpr Point kZ{0, 0, 1};

void ExpectNear(const Point& a, const Point& b, float tolerance = 1e-4f)
{
    EXPECT_LE(Length(a - b), tolerance) << a.x << ' ' << a.y << ' ' << a.z << " is not " << b.x << ' ' << b.y << ' '
                                        << b.z;
}

// Neither rotation has length 1, so normalizing or blending them at the ends would change their
// bits.
TEST(qdvLinearCutInterpolator, KeepsItsEndsBitForBit)
{
    const Frame start{{1, 2, 3}, {2, 0, 0, 1}};
    const Frame end{{4, 5, 6}, {0, 3, 0, 0}};
    const qdvLinearCutInterpolator cut(start, end);
    EXPECT_TRUE(cut.GetFrame(0).rotation == start.rotation && cut.GetFrame(0).position == start.position);
    EXPECT_TRUE(cut.GetFrame(1).rotation == end.rotation && cut.GetFrame(1).position == end.position);
    // Times beyond 1 continue the line: 1 + 2 * 3 = 7, and likewise for y and z.
    ExpectNear(cut.GetFrame(2).position, {7, 8, 9});
}

// The tool axis and the turn about it go their own ways, each evenly.
TEST(qdvLinearCutInterpolator, SwingsTheAxisAndTurnsAboutIt)
{
    // A tilt of 180 is left out, as the swing between opposite axes isn't unique; the next test
    // deals with that.
    for (const float roll : {0.f, 30.f, -170.f, 180.f})
        for (const float tilt : {0.f, 20.f, 90.f, 179.f})
        {
            const Quaternion before = Quaternion::FromAxisAngle(25, {0.3f, 0.5f, 0.8f});
            // Turns about the rotated x axis, which is perpendicular to the tool axis, so the tool
            // axis swings by exactly `tilt`.
            const Quaternion swing = Quaternion::FromAxisAngle(tilt, before.Rotate({1, 0, 0}));
            // Multiplied from the right, the roll acts first and turns about the tool's own axis,
            // leaving its direction alone.
            const Quaternion end = swing * before * Quaternion::FromAxisAngle(roll, kZ);
            const qdvLinearCutInterpolator cut({{}, before}, {{}, end});
            for (const float t : {0.25f, 0.5f, 0.9f})
            {
                const Quaternion expected = Quaternion::FromAxisAngle(tilt * t, before.Rotate({1, 0, 0})) * before *
                                            Quaternion::FromAxisAngle(roll * t, kZ);
                const Quaternion actual = cut.GetFrame(t).rotation;
                ExpectNear(actual.Rotate(kZ), expected.Rotate(kZ), 2e-4f);
                if (roll != 180) // which has two ways
                    ExpectNear(actual.Rotate({1, 0, 0}), expected.Rotate({1, 0, 0}), 2e-4f);
            }
        }
}

// There are many ways from one axis to its opposite, so only what they share is checked: halfway,
// the axis is level and the rotation still has length 1.
TEST(qdvLinearCutInterpolator, SwingsBetweenOppositeAxes)
{
    const qdvLinearCutInterpolator cut({{}, {}}, {{}, Quaternion::FromDirection({0, 0, -1})});
    const Quaternion half = cut.GetFrame(0.5f).rotation;
    EXPECT_NEAR(half.GetLength(), 1, 1e-6);
    EXPECT_NEAR(half.Rotate(kZ).z, 0, 1e-6);
}

// Start and end are the same in both cases; turning the normal over makes the arc take the long
// way, 360 - 90 = 270 degrees. The normal needn't have length 1.
TEST(qdvArcCutInterpolator, GoesCounterclockwiseAboutTheNormal)
{
    const struct
    {
        Point normal;
        float angle;
        Point middle;
    } cases[] = {{{0, 0, 1}, 90, {7.07107f, 7.07107f, 0}}, {{0, 0, -3}, 270, {-7.07107f, -7.07107f, 0}}};
    for (const auto& [normal, angle, middle] : cases)
    {
        const qdvArcCutInterpolator arc({{10, 0, 0}, {}}, {{0, 10, 0}, {}}, {}, normal);
        EXPECT_NEAR(arc.GetSweepAngle(), angle, 1e-4);
        // The radius is 10, so the length is 10 * angle * pi / 180.
        EXPECT_NEAR(arc.GetLength(), angle * kPi / 18, 1e-4);
        ExpectNear(arc.GetFrame(0.5f).position, middle);
    }
}

TEST(qdvArcCutInterpolator, ChangesHeightAndRadiusEvenly)
{
    const Frame end{{9, 0, 21}, Quaternion::FromAxisAngle(80, {0, 0, 1})};
    const Frame middle = qdvArcCutInterpolator({{1, 12, 5}, {}}, end, {2, 0, 5}, {2, 0, 0}).GetFrame(0.5f);
    ExpectNear(middle.position, {5, 9.89949f, 14.89949f});
    ExpectNear(middle.rotation.Rotate({1, 0, 0}), {std::cos(40 * kPi / 180), std::sin(40 * kPi / 180), 0});
}

// A tilted circle that closes is no full turn, whatever rounding does to its ends.
TEST(qdvArcCutInterpolator, NeverTakesRoundingForAFullTurn)
{
    for (int i = 1; i < 200; ++i)
    {
        const Quaternion tilt = Quaternion::FromAxisAngle(i * 7.f, {0.3f, -0.5f, i * 0.01f});
        const Point center{100.f + i, -50, 30};
        const Point start = center + tilt.Rotate({10, 0, 0});
        // The end differs from the start only along the normal, so the true sweep is zero. A tiny
        // negative angle wrapped to nearly 360 would add a circumference of about 62.8 to the
        // length of 4.
        const qdvArcCutInterpolator arc({start, {}}, {start + tilt.Rotate({0, 0, 4}), {}}, center, tilt.Rotate(kZ));
        EXPECT_LE(arc.GetSweepAngle(), 0.01f);
        EXPECT_NEAR(arc.GetLength(), 4, 1e-3);
        ExpectNear(arc.GetFrame(0.5f).position, start + tilt.Rotate({0, 0, 2}), 1e-3f);
    }
}

// Whoever cuts arcs without chords asks for that.
TEST(Interpolators, KeepLevelArcsLevelWhereverTheirCentreIs)
{
    const Frame start{{5.95f, 12.687f, 0.795f}, {}};
    const Frame end{{2.6489f, 2.0625f, 0.795f}, {}};
    // The centre lies at another height than the arc. Adding its z to an offset could round away
    // from 0.795, which the exact comparisons below would notice.
    const Point center(5.38f, 7.039f, 6.572f);
    for (const Point& normal : {kZ, -kZ})
        for (float t = 0; t < 1; t += 0.01f)
        {
            EXPECT_EQ(qdvArcCutInterpolator(start, end, center, normal).GetFrame(t).position.z, 0.795f);
            EXPECT_EQ(qdvArcSweepCutInterpolator(start, 200, center, normal, 0, 0).GetFrame(t).position.z, 0.795f);
        }
}

// Radius and height grow in proportion to the time, and the angle isn't reduced to one turn: a
// quarter of 720 degrees is 180, with radius 10 + 4 / 4 = 11 and z = 1 + 8 / 4 = 3. A negative
// angle goes clockwise, and the rotation stays that of the start.
TEST(qdvArcSweepCutInterpolator, TurnsClimbsAndWidens)
{
    const Frame start{{10, 0, 1}, Quaternion::FromAxisAngle(30, {1, 0, 0})};
    const struct
    {
        float angle;
        float t;
        Point position;
    } cases[] = {{90, 1, {0, 14, 9}}, {360, 1, {14, 0, 9}}, {-180, 0.5f, {0, -12, 5}}, {720, 0.25f, {-11, 0, 3}}};
    for (const auto& [angle, t, position] : cases)
    {
        const Frame frame = qdvArcSweepCutInterpolator(start, angle, {0, 0, -7}, {0, 0, 5}, 8, 4).GetFrame(t);
        ExpectNear(frame.position, position);
        EXPECT_EQ(frame.rotation, start.rotation);
    }
}

// The collision search divides the way by its length: a length that is too short or negative hides collisions.
TEST(qdvArcSweepCutInterpolator, LengthIsThatOfTheWay)
{
    for (const float angle : {-400.f, -30.f, 0.f, 1e-5f, 90.f, 1000.f})
        for (const float height : {0.f, -12.f})
            for (const float radiusChange : {0.f, 6.f})
            {
                const qdvArcSweepCutInterpolator sweep(
                    {{15, 3, 40}, {}}, angle, {5, 3, 0}, {0, 0, 0.2f}, height, radiusChange);
                double length = 0;
                // Even 1000 degrees are cut into chords of 0.2 degrees, whose sum hardly differs
                // from the length of the curve.
                constexpr int kSteps = 5000;
                for (int i = 0; i < kSteps; ++i)
                    length += Length(
                        sweep.GetFrame((i + 1.f) / kSteps).position - sweep.GetFrame(float(i) / kSteps).position);
                // The absolute part of the tolerance is for the sweep that doesn't move at all,
                // where the relative part is zero.
                EXPECT_NEAR(sweep.GetLength(), length, 0.02 * length + 0.01) << angle << ' ' << height;
            }
}

TEST(Interpolators, RefuseDegenerateCircles)
{
    const Frame start{{10, 0, 0}, {}};
    const Frame onAxis{{0, 0, 5}, {}};
    EXPECT_EQ(GetError([&] { qdvArcCutInterpolator(start, start, {}, {}); }),
        "VerifierUtil::qdvArcCutInterpolator::qdvArcCutInterpolator: CirclePlaneNormal must not be zero!");
    EXPECT_EQ(GetError([&] { qdvArcCutInterpolator(start, onAxis, {}, kZ); }),
        "VerifierUtil::qdvArcCutInterpolator::qdvArcCutInterpolator: Can't simulate arcmove with endpoint on "
        "rotation-axis!");
    EXPECT_EQ(GetError([&] { qdvArcSweepCutInterpolator(start, 90, {}, {}, 0, 0); }),
        "VerifierUtil::qdvArcSweepCutInterpolator::qdvArcSweepCutInterpolator: CirclePlaneNormal must not be zero!");
    // Unlike the arc with a given end, a sweep may be constructed with its start on the axis. It
    // still returns its start at time 0 and refuses only when it has to turn.
    const qdvArcSweepCutInterpolator sweep(onAxis, 90, {}, kZ, 0, 0);
    EXPECT_EQ(sweep.GetFrame(0), onAxis);
    EXPECT_EQ(GetError([&] { sweep.GetFrame(0.1f); }),
        "VerifierUtil::qdvArcSweepCutInterpolator::GetFrame: Arc sweep cut center and start point must be different.");
}

// Takes the steps by value, so each call runs through a fresh copy. GetNextStep fills in both
// frames and returns false once the move is over.
template <class Steps>
int CountSteps(Steps steps, const Frame& start, const Frame& end)
{
    Frame from;
    // Begins at the start, so that a move without steps passes the comparison with `end` below.
    Frame to = start;
    int count = 0;
    // Each step must begin exactly where the one before ended; a gap would leave material uncut.
    for (Frame last = start; steps.GetNextStep(from, to); last = to, ++count)
        EXPECT_EQ(from, last);
    EXPECT_EQ(to, end);
    EXPECT_EQ(count, steps.GetStepCount());
    return count;
}

TEST(StepInterpolators, DivideTheMove)
{
    const Frame start{{10, 0, 0}, {}};
    const Frame end{{0, 10, 0}, {}};
    const Frame far{{20, 0, 0}, {}};
    // 10 / 3 is rounded up, so that no step gets longer than asked.
    EXPECT_EQ(CountSteps(qdvLinearCutStepInterpolator(3, start, far), start, far), 4);
    EXPECT_EQ(CountSteps(qdvLinearCutStepInterpolator(0.1f, start, far), start, far), 100);
    EXPECT_EQ(CountSteps(qdvLinearCutStepInterpolator(3, start, start), start, start), 0);
    const Frame turned{{10, 0, 0}, Quaternion::FromAxisAngle(40, kZ)};
    // Nothing moves but the rotation, which still takes one step, while a move between equal
    // frames takes none.
    EXPECT_EQ(CountSteps(qdvLinearCutStepInterpolator(3, start, turned), start, turned), 1);
    EXPECT_EQ(GetError([&] { qdvLinearCutStepInterpolator(0, start, far); }),
        "VerifierUtil::qdvLinearCutStepInterpolator::qdvLinearCutStepInterpolator: The step length must be positive!");

    // The quarter arc has radius 10. Without a tolerance it gets one step per degree. A tolerance
    // of 0.01 allows 5.12 degrees per chord, so 90 / 5.12 rounds up to 18. With a step length of
    // 0.1 as well, the length of 15.708 needs 158 steps: the finer demand wins.
    const struct
    {
        float stepLength;
        float chordTolerance;
        int count;
    } cases[] = {{0, 0, 90}, {0, 0.01f, 18}, {0, 100, 1}, {0.1f, 0.01f, 158}, {100, 0, 90}};
    for (const auto& [stepLength, chordTolerance, count] : cases)
    {
        EXPECT_EQ(CountSteps(qdvArcCutStepInterpolator(stepLength, start, end, {}, kZ, chordTolerance, 1), start, end),
            count);
        EXPECT_EQ(CountSteps(qdvArcSweepCutStepInterpolator(stepLength, start, 90, {}, kZ, 0, 0, chordTolerance, 1),
                      start, end),
            count);
    }
}

// A tolerance finer than floats can tell must not turn the arc into one chord.
TEST(StepInterpolators, FollowTheArcWithinTheTolerance)
{
    const Frame start{{100, 0, 0}, {}};
    const Frame end{{-100, 0, 0}, {}};
    // The last two are too fine for float: 1 - 1e-6 / 100 is already 1, which gives an angle of
    // zero for the chord.
    for (const float tolerance : {1.f, 1e-2f, 1e-4f, 1e-6f, 1e-12f})
    {
        qdvArcCutStepInterpolator steps(0, start, end, {}, kZ, tolerance, 1);
        Frame from;
        Frame to;
        // The centre is the origin, so half the sum is the distance of the chord's midpoint from
        // it, which may fall short of the radius 100 by the tolerance at most. One chord for the
        // half circle would give 0. The extra 5e-5 covers the rounding of the positions.
        while (steps.GetNextStep(from, to))
            ASSERT_GE(Length(from.position + to.position) / 2, 100 - tolerance - 5e-5f) << tolerance;
    }
}
} // namespace
} // namespace VerifierUtil
