/*
 * Checks that nodes of a pool don't overlap and that each thread has a heap of its own, which it
 * lets go at its end or on request.
 */
#include "foundation/memory/qdMemoryPool.h"

#include "foundation/memory/qdThreadHeapRegistry.h"
#include "foundation/qdException.h"

#include <gtest/gtest.h>

#include <cstring>
#include <thread>

namespace
{
TEST(qdMemoryPool, ServesNodesFromBlocksUntilAllAreFreed)
{
    qdMemoryPool pool(20, 2);
    std::vector<void*> nodes;
    for (int i = 0; i < 5; ++i)
    {
        nodes.push_back(pool.allocate(20));
        std::memset(nodes.back(), i, 20);
    }
    // The last byte of each node still has its own number, so no later node reached into it.
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(static_cast<unsigned char*>(nodes[i])[19], i);
    // One byte more than the nodes of this pool have.
    EXPECT_THROW(nodes.push_back(pool.allocate(21)), misc::qdException);

    pool.FreeAll();
    EXPECT_NE(pool.allocate(1), nullptr);
}

TEST(qdThreadHeapRegistry, GivesEachThreadItsOwnHeap)
{
    using misc::qdThreadHeapRegistry;
    const auto mine = qdThreadHeapRegistry::GetThreadHeap();
    misc::qdAutoPointer<misc::qdMemoryHeap> other;
    std::thread([&] { other = qdThreadHeapRegistry::GetThreadHeap(); }).join();
    EXPECT_TRUE(mine == qdThreadHeapRegistry::GetThreadHeap());
    EXPECT_FALSE(mine == other);
    // The ended thread has dropped its handle, so only this one is left.
    EXPECT_EQ(other.GetRefCount(), 1u) << "the thread that has ended still holds it";

    qdThreadHeapRegistry::ReleaseCurrentThread();
    EXPECT_EQ(mine.GetRefCount(), 1u);
}
} // namespace
