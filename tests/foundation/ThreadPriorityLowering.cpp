/*
 * Checks through the scheduling policy of Linux how long a lowering lasts and which threads get
 * it.
 */
#include "foundation/ThreadPriorityLowering.h"

#include "foundation/ParallelFor.h"

#include <gtest/gtest.h>
#include <sched.h>

#include <atomic>
#include <thread>

namespace
{
bool IsLowered()
{
    return sched_getscheduler(0) == SCHED_BATCH;
}

TEST(ThreadPriorityLowering, LastsAsLongAsItsScope)
{
    {
        const misc::ThreadPriorityLowering none(false);
        EXPECT_FALSE(IsLowered());
        const misc::ThreadPriorityLowering outer;
        {
            // The end of the inner one must not raise the priority while the outer one lives.
            const misc::ThreadPriorityLowering inner;
        }
        EXPECT_TRUE(IsLowered());
    }
    EXPECT_FALSE(IsLowered());
}

/// The caller may be the thread of the host's windows.
TEST(ThreadPriorityLowering, IsForWorkersButNotForTheirCaller)
{
    const std::thread::id caller = std::this_thread::get_id();
    std::atomic<int> started = 0;
    std::atomic<int> wrong = 0;
    misc::RunTogether(2,
        [&](std::int32_t)
        {
            ++started;
            while (started < 2) // so that each thread does one
                std::this_thread::yield();
            // Counts a caller that is lowered or a worker that is not, as in both cases the two
            // sides are equal.
            wrong += IsLowered() == (std::this_thread::get_id() == caller);
        });
    EXPECT_EQ(wrong, 0);
}
} // namespace
