/*
 * Checks how the approximation turns a mill into outlines: where it splits them between cutter and
 * shaft, what a tolerance does to corners, and how cutter, shaft, arbor and holder are joined.
 * Most tests build a tool with simple measures, make an approximation of it and compare the points
 * of its first profile, the cutting part, and its second, the rest up to the shoulder length. The
 * others ask for a joined profile of chosen parts, or for the error when a tolerance uses up the
 * whole radius. Points are pairs of radius and height.
 */
#include "tools/approximation/qdRevolvedToolApproximation.h"

#include "geometry2d/qd2dArc.h"
#include "tests/GetError.h"
#include "tests/tools/profiles/ProfileTesting.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <gtest/gtest.h>

namespace
{
using Approximation = qdRevolvedToolApproximation<double>;
using Units = measures::qdMeasurable::Units;
using Shoulder = qdTypedRevolvedTool::Shoulder;

const qdArborDefinition<double> kNoArbor(Units::Metric);
const qdHolderDefinition<double> kNoHolder(Units::Metric);

// Takes the flute length before the shoulder length, the other way round than the constructor it
// calls; swapped values would still compile.
qdEndMill MakeEndMill(double diameter, double fluteLength, double shoulderLength)
{
    return {diameter, kNoHolder, shoulderLength, fluteLength, kNoArbor, Units::Metric};
}

// The shoulder gives the diameter of the neck and the height at which it starts.
qdEndMill MakeNeckedEndMill(double diameter, double fluteLength, double shoulderLength, const Shoulder& shoulder)
{
    return {diameter, kNoHolder, shoulderLength, fluteLength, kNoArbor, shoulder, Units::Metric};
}

TEST(qdRevolvedToolApproximation, SplitsTheOutlineAtTheFluteLength)
{
    // A shoulder that starts above the flutes is reached by a cone: from radius 5 at 20 to radius
    // 4 at 25. One that starts right at the flute length makes a step, whose inner point {4, 20}
    // still ends the cutting part. The tolerance moves the bottom and the side, with a minus sign
    // outwards, but leaves the heights 20 and 40 alone.
    const struct
    {
        const char* name;
        qdEndMill tool;
        double profileTolerance;
        Points cutting, nonCutting;
    } cases[] = {
        {"straight", MakeEndMill(10, 20, 40), 0, {{0, 0}, {5, 0}, {5, 20}}, {{5, 20}, {5, 40}}},
        {"no shaft", MakeEndMill(10, 20, 20), 0, {{0, 0}, {5, 0}, {5, 20}}, {}},
        {"shrunk", MakeEndMill(10, 20, 40), 0.5, {{0, 0.5}, {4.5, 0.5}, {4.5, 20}}, {{4.5, 20}, {4.5, 40}}},
        {"grown", MakeEndMill(10, 20, 40), -0.5, {{0, -0.5}, {5.5, -0.5}, {5.5, 20}}, {{5.5, 20}, {5.5, 40}}},
        {"neck with a cone", MakeNeckedEndMill(10, 20, 40, Shoulder(8, 25, Units::Metric)), 0,
            {{0, 0}, {5, 0}, {5, 20}}, {{5, 20}, {4, 25}, {4, 40}}},
        {"neck with a step", MakeNeckedEndMill(10, 20, 40, Shoulder(8, 20, Units::Metric)), 0,
            {{0, 0}, {5, 0}, {5, 20}, {4, 20}}, {{4, 20}, {4, 40}}},
        {"wide cutter on a thin shaft", MakeNeckedEndMill(100, 10, 60, Shoulder(20, 10, Units::Metric)), 0,
            {{0, 0}, {50, 0}, {50, 10}, {10, 10}}, {{10, 10}, {10, 60}}},
    };
    for (const auto& c : cases)
    {
        const Approximation approximation(c.tool, 0, c.profileTolerance);
        // Compared exactly, which works because these coordinates are whole or half numbers.
        EXPECT_EQ(GetPoints(approximation.GetFirstProfileDefinition()), c.cutting) << c.name;
        EXPECT_EQ(GetPoints(approximation.GetSecondProfileDefinition()), c.nonCutting) << c.name;
    }
}

/// The first arc, which must be there.
const qd2dArc<double>& GetArc(const qd2dContour<double>& contour)
{
    // The result refers to an element of the contour, so the contour must outlive it.
    for (const auto& element : contour.GetElements())
        if (const auto* arc = dynamic_cast<const qd2dArc<double>*>(element.Get()))
            return *arc;
    // Ends the calling test with a failure, so callers need no check for a missing arc.
    misc::ThrowException("no arc");
}

// Moving a rounded corner inwards changes its radius and not its centre. With a corner of 2 on a
// radius of 5 the centre is (3, 2); a tolerance of 0.5 leaves a radius of 1.5, so the arc runs
// from {3, 0.5} to {4.5, 2}.
TEST(qdRevolvedToolApproximation, KeepsTheCentreOfItsCorner)
{
    const struct
    {
        double cornerRadius, profileTolerance;
        Points cutting;
        // Zero stands for a corner that the tolerance has used up: 0.5 - 0.5 leaves a sharp corner
        // at {4.5, 0.5} and no arc.
        double arcRadius;
    } cases[] = {
        {2, 0, {{0, 0}, {3, 0}, {5, 2}, {5, 20}}, 2},
        {2, 0.5, {{0, 0.5}, {3, 0.5}, {4.5, 2}, {4.5, 20}}, 1.5},
        {5, 0.5, {{0, 0.5}, {4.5, 5}, {4.5, 20}}, 4.5},
        {0.5, 0.5, {{0, 0.5}, {4.5, 0.5}, {4.5, 20}}, 0},
    };
    for (const auto& c : cases)
    {
        const qdBullMill tool(
            10, kNoHolder, 40, 20, kNoArbor, c.cornerRadius, Shoulder(10, 20, Units::Metric), Units::Metric);
        const Approximation approximation(tool, 0, c.profileTolerance);
        ExpectPoints(approximation.GetFirstProfileDefinition(), c.cutting, "bull-nose mill");
        // GetArc throws when there is no arc, so the sharp corner must be left out.
        if (c.arcRadius > 0)
        {
            const auto& arc = GetArc(approximation.GetFirstProfileDefinition());
            EXPECT_DOUBLE_EQ(arc.GetRadius(), c.arcRadius);
            // Both coordinates follow from the corner radius before the tolerance is taken off.
            EXPECT_EQ(arc.GetCenter(), (qdTPoint2d<double>{5 - c.cornerRadius, c.cornerRadius}));
            EXPECT_DOUBLE_EQ(arc.GetSweepAngle(), 90);
        }
    }
}

TEST(qdRevolvedToolApproximation, GoesOnAboveShortFlutes)
{
    // The flutes end at 2, within the ball of radius 5 around height 5. The ball is sqrt(25 - 9) =
    // 4 wide there, so the outline is split at {4, 2} and the second part finishes the arc up to
    // {5, 5} before it goes straight up.
    const qdSpherMill straight(10, kNoHolder, 30, 2, kNoArbor, Units::Metric);
    const Approximation approximation(straight, 0, 0);
    EXPECT_EQ(GetPoints(approximation.GetFirstProfileDefinition()), (Points{{0, 0}, {4, 2}}));
    EXPECT_EQ(GetPoints(approximation.GetSecondProfileDefinition()), (Points{{4, 2}, {5, 5}, {5, 30}}));

    // The neck is meant to start at 2 as well, but the ball is finished first; the step to radius
    // 3 then follows at height 5.
    const qdSpherMill necked(10, kNoHolder, 30, 2, kNoArbor, Shoulder(6, 2, Units::Metric), Units::Metric);
    const Approximation neckedApproximation(necked, 0, 0);
    EXPECT_EQ(GetPoints(neckedApproximation.GetSecondProfileDefinition()), (Points{{4, 2}, {5, 5}, {3, 5}, {3, 30}}));
}

TEST(qdRevolvedToolApproximation, OutlinesThePartsThatAreAskedFor)
{
    // Stacked from the tip, the tool reaches up to 40, the arbor of radius 4 to 44 and the holder
    // of radius 25 to 74.
    const qdEndMill tool(
        10, MakeCylinderHolder(50, 30, Units::Metric), 40, 20, MakeCylinderArbor(8, 4, Units::Metric), Units::Metric);
    const Approximation approximation(tool, 0, 0);
    const auto expectProfile = [&](std::uint32_t parts, const Points& points)
    { ExpectPoints(approximation.GetProfile(parts), points, "profile"); };
    // A part asked for alone stays at its height and is closed along the axis.
    expectProfile(kArborPart, {{0, 40}, {4, 40}, {4, 44}, {0, 44}});
    // Cutter and shaft have the same radius, so the point {5, 20} between them disappears when
    // they are joined.
    expectProfile(kCuttingPart | kNonCuttingPart, {{0, 0}, {5, 0}, {5, 40}, {0, 40}});
    expectProfile(kCuttingPart | kNonCuttingPart | kArborPart | kHolderPart,
        {{0, 0}, {5, 0}, {5, 40}, {4, 40}, {4, 44}, {25, 44}, {25, 74}, {0, 74}});
    // Here the holder is moved down by the 44 below it, so that it starts at 0.
    ExpectPoints(approximation.GetProfileOfLoweredParts(kHolderPart), {{0, 0}, {25, 0}, {25, 30}, {0, 30}}, "lowered");
}

TEST(qdRevolvedToolApproximation, LosesShaftsThinnerThanTheTolerance)
{
    // The shaft has a radius of 1, less than the tolerance of 1.5, so nothing remains of it. The
    // cutter shrinks to 5 - 1.5 = 3.5 and is closed at the flute length, instead of the whole
    // profile being refused.
    const qdEndMill tool = MakeNeckedEndMill(10, 20, 40, Shoulder(2, 20, Units::Metric));
    const Approximation approximation(tool, 0, 1.5);
    ExpectPoints(approximation.GetProfile(kCuttingPart | kNonCuttingPart), {{0, 1.5}, {3.5, 1.5}, {3.5, 20}, {0, 20}},
        "cutter without shaft");
}

TEST(qdRevolvedToolApproximation, RefusesTolerancesThatLeaveNothing)
{
    const qdEndMill endMill = MakeEndMill(10, 20, 40);
    const qdSpherMill ballMill(10, kNoHolder, 40, 20, kNoArbor, Units::Metric);
    // A radius of 0.001 is still accepted; the limit is the radius itself, at which the next line
    // expects the error.
    EXPECT_NO_THROW(Approximation(endMill, 0, 4.999));
    EXPECT_EQ(GetError([&] { Approximation(endMill, 0, 5); }), "profile tolerance larger than toolRadius");
    // On a ball mill the corner is as large as the radius, and the text names both.
    EXPECT_EQ(
        GetError([&] { Approximation(ballMill, 0, 5); }), "profile tolerance larger than toolRadius or cornerRadius");
}
} // namespace
