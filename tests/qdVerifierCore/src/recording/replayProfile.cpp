/*
 * Plays a recorded log with profiling on and checks the text, time and memory of its steps and
 * which of them are moves. The other tests look at the memory figures themselves: they should stay
 * steady where nothing is needed, and a peak should be forgotten once it was asked for.
 */
#include "qdVerifierCore/src/recording/qdvReplayProfile.h"

#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

namespace Verifier
{
namespace
{
TEST(ReplayProfile, TellsWhatEveryStepTookAndWhichMovesCameFromIt)
{
    misc::qdMemoryIOStream log;
    {
        qdvRecordedEngine engine;
        engine.SetStockCube({0, 0, 0}, {30, 20, 10}, {}, {});
        engine.SetTool(MillingHost::MakeEndMill(4, 20), 3);
        engine.StartRecord(log);
        engine.Cut(MillingHost::At(0, 0, 8), MillingHost::At(30, 0, 8));
        engine.SetFeed(1);
        engine.BufferedCut(MillingHost::At(0, 5, 8), MillingHost::At(30, 5, 8));
        engine.BufferedCut(MillingHost::At(0, 9, 8), MillingHost::At(30, 9, 8));
        engine.StopRecord();
    }

    qdvRecordedEngine engine;
    const auto open = [&]
    {
        log.SetPosition(0);
        engine.OpenPlayer(log);
    };
    {
        // The setting counts when the log is opened, so it need not last while the steps are
        // played. Opening again without it leaves no profile.
        const Switched profiling(engine, "ZrbProfiling");
        open();
    }
    while (!engine.PlayNextStep().empty())
        ;
    const auto profile = engine.GetReplayProfile();
    ASSERT_NE(profile, nullptr); // though the log is closed
    ASSERT_EQ(profile->GetSteps().size(), 6u);
    EXPECT_EQ(profile->GetSteps()[0].text, "LogSystemInformationString()");
    EXPECT_EQ(profile->GetSteps()[3].text, "SetFeed(1.000000)");
    EXPECT_GT(profile->GetSteps()[2].seconds, 0);
    EXPECT_GT(profile->GetSteps()[3].memory, 1u << 20);
    // The cut is step 2 and the buffered cuts are 4 and 5. SetFeed, step 3, lies between them and
    // is no move.
    EXPECT_EQ(profile->GetStepsOfMoves(), (std::vector<std::uint32_t>{2, 4, 5}));
    open();
    EXPECT_EQ(engine.GetReplayProfile(), nullptr);
}

#ifndef __SANITIZE_ADDRESS__ // keeps what is free for a while
TEST(ReplayProfile, SeesNoChangeWhereNothingIsNeeded)
{
    constexpr int kSteps = 1000;
    qdvReplayProfile profile(0);
    int changes = 0;
    for (int i = 0; i < kSteps; ++i)
    {
        profile.BeginStep();
        profile.EndStep(L"SetMoveDescription(\"as long as many texts of steps are, and kept by the profile\")", i);
        // Step 0 has nothing before it to compare with. Up to 49 changes in 1000 steps are
        // tolerated.
        changes += i > 0 && profile.GetSteps()[i].memory != profile.GetSteps()[i - 1].memory;
    }
    EXPECT_LT(changes, kSteps / 20);
}
#endif

TEST(MemoryMonitor, NoticesMemoryThatIsFreeAgain)
{
    constexpr std::size_t kSize = 64 << 20;
    MemoryMonitor monitor;
    const std::uint64_t before = monitor.GetPeakAndReset();
    {
        // Filling with 1 writes to all of the 64 MiB, so they are really in use.
        const std::vector<char> used(kSize, 1);
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    // Asking also resets the peak, so the next call sees only what is used from here on, with 32
    // MiB to spare.
    EXPECT_GE(monitor.GetPeakAndReset(), before + kSize * 9 / 10);
#ifndef __SANITIZE_ADDRESS__ // keeps what is free for a while
    EXPECT_LE(monitor.GetPeakAndReset(), before + kSize / 2);
#endif
}
} // namespace
} // namespace Verifier
