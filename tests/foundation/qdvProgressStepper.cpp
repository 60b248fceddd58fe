/*
 * Checks how loop progress is thinned out and passed to a handler, also from several workers at
 * once. The Display records counts, positions and calling threads without a lock, so it depends on
 * the stepper reporting from a single thread. Finish comes after the loop and reports the full
 * count.
 */
#include "foundation/qdvProgressStepper.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>
#include <vector>

namespace
{
using Verifier::qdvProgressStepper;

class Display : public qdKinetraVerifierProgressHandler
{
public:
    bool IsAborted() override { return isAborted; }
    void SetCount(std::int32_t steps) override { counts.push_back(steps); }
    void SetPosition(std::int32_t step) override
    {
        positions.push_back(step);
        // Lets the test prove afterwards on which thread the reports arrived.
        threads.push_back(std::this_thread::get_id());
    }
    void SetOperationKind(std::int32_t) override {}

    std::atomic<bool> isAborted = false; ///< asked by all workers
    std::vector<std::int32_t> counts;
    std::vector<std::int32_t> positions;
    std::vector<std::thread::id> threads;
};

TEST(qdvProgressStepper, ReportsEveryStepFromTheStartOfTheLoop)
{
    Display display;
    // Reports come every 10 steps, counted from the start at 100: i = 109 gives 109 - 100 = 9,
    // then follow 19 and 29. Finish adds 35, and its second call adds nothing.
    qdvProgressStepper progress(&display, 10, 35, 100);
    for (int i = 100; i < 135; ++i)
        progress.Update(i);
    progress.Finish();
    progress.Finish();
    EXPECT_EQ(display.counts, std::vector{35});
    EXPECT_EQ(display.positions, (std::vector{9, 19, 29, 35}));
    EXPECT_FALSE(progress.IsAborted());
}

TEST(qdvProgressStepper, ReportsFromOneWorkerAndHearsAll)
{
    Display display;
    qdvProgressStepper progress(&display, 1, 1000);
    misc::RunTogether(4,
        [&](std::int32_t part)
        {
            // The workers take turns: part 0 has 0, 4, 8 and so on, part 1 has 1, 5, 9. Together
            // they cover each step once.
            for (std::int32_t i = part; i < 1000; i += 4)
            {
                if (i == 500)
                    display.isAborted = true;
                progress.Update(i);
                progress.SetCount(1000);
            }
        });
    progress.Finish();
    EXPECT_TRUE(progress.IsAborted());
    // Every recorded thread must be the one that started the loop, although all four workers call
    // Update and SetCount.
    EXPECT_EQ(display.threads, std::vector(display.threads.size(), std::this_thread::get_id()));
    EXPECT_EQ(display.positions.back(), 1000);
}

TEST(qdvProgressStepper, IsSilentWithoutAHandler)
{
    // Neither a default stepper nor one with a null handler may call anything; both must accept
    // the full sequence of calls.
    for (qdvProgressStepper progress : {qdvProgressStepper(), qdvProgressStepper(nullptr, 1, 5)})
    {
        progress.SetCount(3);
        progress.Update(1);
        progress.Finish();
        EXPECT_FALSE(progress.IsAborted());
    }
}
} // namespace
