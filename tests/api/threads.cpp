#include "tests/api/MillingHost.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"

#include <gtest/gtest.h>

/// Threads in a bar that turns about X.
namespace
{
using Frame = MillingHost::Frame;

/// With a wheel whose axis lies along the bar.
MillingHost MakeGrinder()
{
    MillingHost host({0, -10, -10}, {40, 10, 10}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(GenericToolBuilder().Add(Verifier::qdvToolElementType::Flute, 12, -1, 1).Build(), 0);
    host.TakeFall();
    return host;
}

TEST(Threads, AreGroundAsByManyShortCuts)
{
    constexpr float kPitch = 10;
    constexpr float kRadius = 19;
    const auto wheel = MATH::Quaternion<float>::FromDirection({1, 0, 0});
    const Frame start{{10.1f, 0, kRadius}, wheel};
    const Frame end{{30.1f, 0, kRadius}, wheel};

    MillingHost inShortCuts = MakeGrinder();
    const auto getPlace = [&](float degrees)
    {
        const Frame turn{{}, MATH::Quaternion<float>::FromAxisAngle(degrees, {1, 0, 0})};
        return turn * Frame{{start.position.x + degrees / 360 * kPitch, 0, kRadius}, wheel};
    };
    for (float degrees = 0; degrees < 720; degrees += 4)
        inShortCuts.engine->BufferedCut(getPlace(degrees), getPlace(degrees + 4));
    std::vector<VerifierUtil::VerificationResult> results;
    inShortCuts.engine->SimulateBufferedCuts(results);
    const float volume = inShortCuts.TakeFall();
    EXPECT_GT(volume, 500);

    MillingHost inOne = MakeGrinder();
    EXPECT_TRUE(inOne.engine->ThreadCut(start, end, kPitch, 0, true));
    EXPECT_NEAR(inOne.TakeFall(), volume, 0.02f * volume);

    MillingHost buffered = MakeGrinder();
    buffered.engine->BufferedThreadCut(start, end, kPitch, 0, true);
    buffered.engine->SimulateBufferedCuts(results);
    EXPECT_NEAR(buffered.TakeFall(), volume, 0.02f * volume);
}
} // namespace
