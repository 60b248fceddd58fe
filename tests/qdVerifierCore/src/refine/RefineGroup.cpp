/*
 * Checks how groups wait for each other, give up waiting and share memory. A Worker keeps the line
 * busy for as long as it lives, so that groups made meanwhile have to wait in Run.
 */
#include "qdVerifierCore/src/refine/RefineGroup.h"

#include "foundation/qdAbortedOperationException.h"

#include <gtest/gtest.h>

#include <future>
#include <semaphore>
#include <string>
#include <thread>

namespace
{
using Verifier::RefineGroup;
using Verifier::RefineRegion;

bool IsWanted()
{
    return true;
}

/// Works in the background while others come.
class Worker
{
public:
    Worker()
    {
        m_thread = std::thread(
            [this]
            {
                m_group.Run(IsWanted,
                    [this]
                    {
                        m_hasBegun.release();
                        m_end.acquire();
                    });
            });
        // Returns only when the work has begun, so whoever comes later finds the line taken.
        m_hasBegun.acquire();
    }
    ~Worker()
    {
        // The work has to end first, or join would wait forever.
        m_end.release();
        m_thread.join();
    }

private:
    // The group refers to this region, so the region is declared before it and outlives it.
    RefineRegion m_region{{}, 2, 0, false};
    RefineGroup m_group{{&m_region, 1}, [](const RefineRegion&) { return 0.0f; }};
    std::binary_semaphore m_hasBegun{0};
    std::binary_semaphore m_end{0};
    std::thread m_thread;
};

TEST(RefineGroups, TakeTurnsInTheOrderOfTheirSteps)
{
    std::string order;
    std::vector<std::future<void>> all;
    {
        const Worker worker;
        // Those of step 1 come first and still have to run last. Within a step the order of coming
        // counts.
        for (const auto& [name, step] : {std::pair('c', 1), {'d', 1}, {'a', 0}, {'b', 0}})
        {
            std::promise<void> isInLine;
            auto comes = isInLine.get_future();
            all.push_back(std::async(std::launch::async,
                [&order, name, step, isInLine = std::move(isInLine)]() mutable
                {
                    RefineRegion region{{}, 2, step, false};
                    RefineGroup group({&region, 1}, [](const RefineRegion&) { return 0.0f; });
                    isInLine.set_value();
                    group.Run(IsWanted, [&] { order += name; });
                }));
            // Lets the next one start only when this group exists, so the groups are made in the
            // order c, d, a, b.
            comes.get();
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(50)); // until all wait
        EXPECT_EQ(order, "");
    }
    for (std::future<void>& each : all)
        each.get();
    EXPECT_EQ(order, "abcd");
}

TEST(RefineGroups, LeaveTheLineWhenNobodyWantsThemAnyMore)
{
    const Worker worker;
    RefineRegion region{{}, 2, 0, false};
    RefineGroup group({&region, 1}, [](const RefineRegion&) { return 0.0f; });
    int looks = 0;
    // The third look says no, so Run has to throw without ever doing the work.
    EXPECT_THROW(group.Run([&] { return ++looks < 3; }, [] { ADD_FAILURE(); }), Verifier::qdAbortedOperationException);
}

TEST(RefineGroups, ShareTheMemoryWithThoseThatWaitWithThem)
{
    // No memory suffices for factors above 4, so 8 has to go down to 4. Only the first group runs,
    // yet the second of the same step is lowered with it, while the one of step 1 keeps its 8.
    const auto estimate = [](const RefineRegion& region) { return region.factor > 4 ? 1e30f : 0.0f; };
    RefineRegion regions[] = {{{}, 4, 0, false}, {{}, 8, 0, false}, {{}, 8, 1, false}};
    RefineGroup first({&regions[0], 1}, estimate);
    RefineGroup second({&regions[1], 1}, estimate);
    RefineGroup later({&regions[2], 1}, estimate);
    first.Run(IsWanted, [] {});
    EXPECT_EQ(regions[0].factor, 4);
    EXPECT_EQ(regions[1].factor, 4);
    EXPECT_EQ(regions[2].factor, 8);
}
} // namespace
