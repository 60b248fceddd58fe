/*
 * Runs pieces of work through ParallelFor and RunTogether and records which thread did which
 * piece, how often and under which number. Pieces sleep or wait for each other, which leaves
 * helpers time to join. Where several callers are needed, they are jthreads in a scope of their
 * own, whose end joins them before anything is checked.
 */
#include "foundation/ParallelFor.h"

#include "tests/foundation/streams/StreamTesting.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>
#include <set>
#include <thread>
#include <vector>

namespace
{
using namespace std::chrono_literals;

/// How many threads take part in forty pieces of work that take so long.
std::size_t CountThreads(std::chrono::microseconds time)
{
    std::vector<std::thread::id> threads(40);
    misc::ParallelFor(
        static_cast<std::int32_t>(threads.size()),
        [&](std::int32_t i)
        {
            // Each piece writes only its own element, so no lock is needed.
            threads[i] = std::this_thread::get_id();
            std::this_thread::sleep_for(time);
        },
        4);
    return std::set(threads.begin(), threads.end()).size();
}

TEST(ParallelFor, GetsHelpWhenTheWorkIsWorthIt)
{
    // Work that is over at once stays with the caller, while 40 pieces of 5 ms, 200 ms in a row,
    // must bring in another thread.
    EXPECT_EQ(CountThreads(0us), 1u);
    EXPECT_GT(CountThreads(5ms), 1u);
}

TEST(ParallelFor, DoesEachPieceOnceAlsoWithinOthersAndForSeveralCallers)
{
    constexpr std::int32_t kCount = 30;
    // One counter for each caller, outer piece and inner piece: caller 1 with i = 2 and j = 3
    // counts in (1 * 30 + 2) * 30 + 3 = 963.
    std::vector<std::atomic<int>> calls(4 * kCount * kCount);
    const auto callAll = [&](std::int32_t caller)
    {
        misc::ParallelFor(
            kCount,
            [&](std::int32_t i)
            {
                misc::ParallelFor(
                    kCount,
                    [&](std::int32_t j)
                    {
                        ++calls[(caller * kCount + i) * kCount + j];
                        std::this_thread::sleep_for(50us);
                    },
                    4);
            },
            4);
    };
    {
        std::vector<std::jthread> callers;
        for (std::int32_t i = 0; i < 4; ++i)
            callers.emplace_back(callAll, i);
    }
    for (const auto& count : calls)
        ASSERT_EQ(count, 1);
}

TEST(ParallelFor, DoesTheRestWhenSomethingIsThrown)
{
    std::atomic<int> done = 0;
    EXPECT_EQ(MessageOf(
                  [&]
                  {
                      misc::ParallelFor(
                          100,
                          [&](std::int32_t i)
                          {
                              if (i == 5)
                                  throw misc::qdException(1, L"five");
                              ++done;
                          },
                          1);
                  }),
        L"Exceptions in OpenMP section:\nthread 0: qdException: five");
    // Only piece 5 doesn't count; the other 99 run although it threw.
    EXPECT_EQ(done, 99);
}

/// Each has as much help as if it were alone, as far as there are processors.
TEST(ParallelFor, HelpsSeveralCallersAtOnce)
{
    const std::int32_t callerCount = std::max(1, qdOpenMPParams::GetThreadCount() - 1);
    const auto deadline = std::chrono::steady_clock::now() + 20s;
    std::atomic<int> working = 0;
    // A piece ends only when all pieces of all callers have begun. With 8 threads these are 7
    // callers and 14 pieces. A caller without help would do its two one after the other, and the
    // first would wait until the deadline.
    const auto waitForAll = [&](std::int32_t)
    {
        ++working;
        while (working < 2 * callerCount && std::chrono::steady_clock::now() < deadline)
            std::this_thread::sleep_for(1ms);
    };
    {
        std::vector<std::jthread> callers;
        for (std::int32_t i = 0; i < callerCount; ++i)
            callers.emplace_back([&] { misc::RunTogether(2, waitForAll); });
    }
    EXPECT_LT(std::chrono::steady_clock::now(), deadline);
}

TEST(ParallelFor, NumbersThreadsAlikeWithinWorkOfHelpers)
{
    std::mutex mutex;
    std::map<std::thread::id, std::set<std::int32_t>> numbers;
    const auto noteNumber = [&](std::int32_t)
    {
        {
            const std::lock_guard lock(mutex);
            numbers[std::this_thread::get_id()].insert(misc::GetHelperNumber());
        }
        std::this_thread::sleep_for(2ms);
    };
    misc::RunTogether(3,
        [&](std::int32_t i)
        {
            // Notes the number before, within and after nested work, which must not renumber the
            // thread.
            noteNumber(i);
            misc::RunTogether(3, noteNumber);
            noteNumber(i);
        });
    std::set<std::int32_t> all;
    for (const auto& [thread, ofThread] : numbers)
    {
        EXPECT_EQ(ofThread.size(), 1u);
        all.insert(ofThread.begin(), ofThread.end());
    }
    // As many numbers as threads means that no two threads share one.
    EXPECT_EQ(all.size(), numbers.size());
    EXPECT_EQ(misc::GetHelperNumber(), 0);
}

/// A host may fork, and then only the calling thread lives on.
TEST(ParallelFor, GetsHelpInAForkedProcess)
{
    // The parent has asked for helpers before the fork, and none of its threads but this one exist
    // in the child.
    misc::RunTogether(4, [](std::int32_t) {});
    const pid_t child = fork();
    if (child == 0)
    {
        alarm(20); // rather than hang
        // _exit skips the clean-up of the test program, of which the child is a copy.
        _exit(CountThreads(5ms) > 1 ? 0 : 1);
    }
    int status = 0;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
}
} // namespace
