/*
 * Cuts threads and grooves with wheels and rings whose axis is parallel to that of the bar, and
 * looks at the removed volume or at reported collisions of the holder. A frame holds the place and
 * direction of the tool, and its distance from the X axis decides how deep it goes. TakeFall has
 * to be called once after the stock and tool are set, so that the next call gives the cut alone.
 * The remaining tests cover holders that pass or hit the turning bar and threads without a pitch.
 */
#include "qdVerifierUtil/src/moves/qdThreadMove.h"
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"
#include "tools/parts/qdMeshSolidDefinition.h"

#include <gtest/gtest.h>

#include <numbers>

/// Threads in a bar that turns about X.
namespace
{
using Frame = MillingHost::Frame;

/// With a wheel whose axis lies along the bar.
MillingHost MakeGrinder()
{
    MillingHost host({0, -10, -10}, {40, 10, 10}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    // The wheel has a radius of 12 and reaches from -1 to 1 along its axis. At a distance of 19
    // between the axes it comes as near as 7 to the axis of the bar.
    host.engine->SetTool(GenericToolBuilder().Add(Verifier::qdvToolElementType::Flute, 12, -1, 1).Build(), 0);
    host.TakeFall();
    return host;
}

TEST(Threads, AreGroundAsByManyShortCuts)
{
    constexpr float kPitch = 10;
    // The distance between the axes of wheel and bar, not the radius of either.
    constexpr float kRadius = 19;
    const auto wheel = MATH::Quaternion<float>::FromDirection({1, 0, 0});
    const Frame start{{10.1f, 0, kRadius}, wheel};
    // 20 further along the bar, which at a pitch of 10 makes two turns, the 720 degrees of the
    // loop below.
    const Frame end{{30.1f, 0, kRadius}, wheel};

    MillingHost inShortCuts = MakeGrinder();
    // Here the bar stands still and the wheel goes around it, which cuts the same as a turning
    // bar. After 360 degrees the wheel is where it began but 10 further along X.
    const auto getPlace = [&](float degrees)
    {
        const Frame turn{{}, MATH::Quaternion<float>::FromAxisAngle(degrees, {1, 0, 0})};
        return turn * Frame{{start.position.x + degrees / 360 * kPitch, 0, kRadius}, wheel};
    };
    // 180 cuts of 4 degrees each. Every one begins where the last one ended, so no gap is left
    // between them.
    for (float degrees = 0; degrees < 720; degrees += 4)
        inShortCuts.engine->BufferedCut(getPlace(degrees), getPlace(degrees + 4));
    std::vector<VerifierUtil::VerificationResult> results;
    inShortCuts.engine->SimulateBufferedCuts(results);
    const float volume = inShortCuts.TakeFall();
    // Makes sure that something was cut at all. Otherwise the comparisons below could hold with 0
    // on both sides.
    EXPECT_GT(volume, 500);

    MillingHost inOne = MakeGrinder();
    EXPECT_TRUE(inOne.engine->ThreadCut(start, end, kPitch, 0, true));
    EXPECT_NEAR(inOne.TakeFall(), volume, 0.02f * volume);

    MillingHost buffered = MakeGrinder();
    buffered.engine->BufferedThreadCut(start, end, kPitch, 0, true);
    buffered.engine->SimulateBufferedCuts(results);
    EXPECT_NEAR(buffered.TakeFall(), volume, 0.02f * volume);
}

/// Whirling: the ring comes as near as 7 to the axis of the bar that it goes around.
TEST(Threads, HaveACoreWhenARingCutsThem)
{
    // Half the section of the ring: from 12 to 20 away from its axis and 3 wide. The first point
    // is repeated to close the line.
    const std::vector<cadcam::qdTPoint2d<double>> section{{12, -1.5}, {20, -1.5}, {20, 1.5}, {12, 1.5}, {12, -1.5}};
    const cadcam::qdRevolvedSolidDefinition<double> ring(cadcam::qd2dPolyLine<double>(section), MillingHost::kMetric);
    MillingHost host({-1, -1, -1}, {1, 1, 1}, 0.25f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(40, 10, {0, 0, 0}, {1, 0, 0}, {}, {});
    host.engine->SetTool(GenericToolBuilder().Add(Verifier::qdvToolElementType::Flute, ring, 0).Build(), 0);
    host.TakeFall();
    // The axis of the ring is 5 beside that of the bar. The inner radius of 12 then comes within
    // 12 - 5 = 7 on one side and stays 17 away on the other, clear of the bar's radius of 10.
    const Frame place{{20.1f, 0, 5}, MATH::Quaternion<float>::FromDirection({1, 0, 0})};
    constexpr float kPi = std::numbers::pi_v<float>;
    // Start and end are the same and the angle is one full turn, so this is a closed groove and
    // not a helix.
    host.engine->SimulateMove(VerifierUtil::qdThreadMove(place, place, 0, 2 * kPi));
    const float groove = kPi * (10 * 10 - 7 * 7) * 3;
    EXPECT_NEAR(host.TakeFall(), groove, 0.05f * groove);
}

TEST(Threads, LetHoldersPassThatAreToBeIgnored)
{
    // Half as wide as 15, the holder comes within 19 - 15 = 4 of the bar's axis. It sits beside
    // the wheel, where the material isn't cut, so it must hit the bar unless it is ignored.
    const cadcam::qdMeshSolidDefinition<double> holder(cadcam::MakeBox<double>({-15, -15, 0}, {15, 15, 4}));
    for (const bool isIgnored : {false, true})
    {
        MillingHost host({0, -10, -10}, {40, 10, 10}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
        const Switched ignoring(*host.engine, "IgnoreThreadingMeshHolder", isIgnored ? "1" : "0");
        host.engine->SetTool(GenericToolBuilder()
                                 .Add(Verifier::qdvToolElementType::Flute, 12, -1, 1)
                                 .Add(Verifier::qdvToolElementType::Holder, holder, 2)
                                 .Build(),
            0);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Holder.IsCollisionChecked = true;
        host.engine->SetToolBehavior(behavior, false);
        const auto wheel = MATH::Quaternion<float>::FromDirection({1, 0, 0});
        // From x = 10 to 20 at a pitch of 10 is a single turn, enough to bring every side of the
        // bar past the holder.
        host.engine->ThreadCut({{10, 0, 19}, wheel}, {{20, 0, 19}, wheel}, 10, 0, true);
        EXPECT_EQ(host.engine->GetVerificationResult(),
            isIgnored ? 0u : std::uint32_t{VerifierUtil::VerificationResult::HolderCollision});
    }
}

/// A thread without a pitch goes where `Cut` does, also with tools for which the stock doesn't turn.
TEST(Threads, AreStraightWithoutAPitch)
{
    using enum VerifierUtil::WorkpieceRepresentations;
    for (const auto model : {QDV_FM_FIELD, QDV_FM_DEXELBLOCK})
    {
        const MillingHost host({0, -20, -20}, {60, 20, 20}, 0.5f, model);
        host.engine->SetTool(host.MakeEndMill(10, 40), 1);
        const Frame start = host.At(20, 0, 16);
        const Frame end = host.At(40, 0, 16);
        EXPECT_TRUE(host.engine->ThreadCut(start, end, 0, 0, true));
        // The thread has already taken everything on this path, so the same path with Cut finds
        // nothing more to remove. Had the thread gone elsewhere, this would be true.
        EXPECT_FALSE(host.engine->Cut(start, end)) << model;
        // With a pitch the field has to refuse, while the dexel block accepts the same call.
        EXPECT_EQ(GetError([&] { host.engine->ThreadCut(start, end, 4, 0, false); }),
            model == QDV_FM_FIELD ? "Threading is only supported for 5axis model!" : "nothing thrown");
    }
}

/// The edges of the square bar are 14.1 away from its axis, its sides only 10.
TEST(Threads, LetHoldersPassBesideTheEdgesOfABar)
{
    // How near the holder comes to the axis of the bar: 4 hits even the sides, 13.5 only the
    // edges, which are 10 * 1.414 = 14.1 away, and 14.5 clears both.
    for (const double nearest : {4., 13.5, 14.5})
    {
        MillingHost host({0, -10, -10}, {40, 10, 10}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
        // Half the width of the holder, measured from the wheel's axis at 19 towards the bar: 15,
        // 5.5 and 4.5.
        const double width = 19 - nearest;
        const cadcam::qdMeshSolidDefinition<double> holder(
            cadcam::MakeBox<double>({-width, -width, 0}, {width, width, 4}));
        host.engine->SetTool(GenericToolBuilder()
                                 .Add(Verifier::qdvToolElementType::Flute, 12, -1, 1)
                                 .Add(Verifier::qdvToolElementType::Holder, holder, 2)
                                 .Build(),
            0);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Holder.IsCollisionChecked = true;
        host.engine->SetToolBehavior(behavior, false);
        const auto wheel = MATH::Quaternion<float>::FromDirection({1, 0, 0});
        host.engine->ThreadCut({{10, 0, 19}, wheel}, {{20, 0, 19}, wheel}, 10, 0, true);
        // The limit of 14 only parts the two cases that hit from the one that passes. Testing the
        // sides of the bar alone would miss the collision at 13.5.
        EXPECT_EQ(host.engine->GetVerificationResult(),
            nearest < 14 ? std::uint32_t{VerifierUtil::VerificationResult::HolderCollision} : 0u)
            << nearest;
    }
}
} // namespace
