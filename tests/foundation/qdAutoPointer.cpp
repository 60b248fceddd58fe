/*
 * Counts live objects and handles to see when a shared object is deleted. Counted raises a number
 * of the test when it is made and lowers it when it is destroyed, so a leak or a second deletion
 * shows as a wrong number. Around it the tests copy, assign, empty and convert handles, on one
 * thread and on several.
 */
#include "foundation/qdAutoPointer.h"

#include "foundation/qdException.h"

#include <gtest/gtest.h>

#include <thread>
#include <vector>

namespace
{
using misc::qdAutoPointer;

/// Counts how many of its kind live.
struct Counted
{
    // Within the body alive is the parameter, so this raises the test's number and not the
    // pointer.
    explicit Counted(int& alive) : alive(&alive) { ++alive; }
    // The copy starts with an empty next.
    Counted(const Counted& other) : alive(other.alive) { ++*alive; }
    ~Counted() { --*alive; }

    int* alive;
    qdAutoPointer<Counted> next;
};

struct Base
{
    int value = 1; // without a virtual destructor
};
struct Derived : Base
{
    explicit Derived(int& alive) : counted(alive) {}
    Counted counted;
};

TEST(qdAutoPointer, DeletesTheObjectWithItsLastHandle)
{
    int alive = 0;
    qdAutoPointer<Counted> first(new Counted(alive));
    {
        const qdAutoPointer<Counted> second = first;
        EXPECT_EQ(first.GetRefCount(), 2u);
        // Both sides hold the same object, here by two handles and below by the very same one; the
        // count must stay 2.
        first = second;
        first = *&first;
        EXPECT_EQ(second.GetRefCount(), 2u);
    }
    EXPECT_EQ(first.GetRefCount(), 1u);
    EXPECT_EQ(alive, 1);

    first.Reset();
    // The handle is empty by now, and resetting it must not lower the number again.
    first.Reset();
    EXPECT_EQ(alive, 0);
}

TEST(qdAutoPointer, LetsGoOfEveryHandleInAVector)
{
    int alive = 0;
    const qdAutoPointer<Counted> kept(new Counted(alive));
    {
        const std::vector<qdAutoPointer<Counted>> handles(5, kept);
        EXPECT_EQ(kept.GetRefCount(), 6u);
    }
    EXPECT_EQ(kept.GetRefCount(), 1u);
}

TEST(qdAutoPointer, AdvancesAlongAChainThatItOwns)
{
    int alive = 0;
    qdAutoPointer<Counted> chain(new Counted(alive));
    chain->next = qdAutoPointer<Counted>(new Counted(alive));
    chain->next->next = qdAutoPointer<Counted>(new Counted(alive));

    for (int left = 3; chain; --left)
    {
        EXPECT_EQ(alive, left);
        // The handle on the right lies in the object that this assignment frees, so its pointer
        // must be taken over before the old object is let go.
        chain = chain->next;
    }
    EXPECT_EQ(alive, 0);
}

TEST(qdAutoPointer, DeletesThroughTheTypeThatItAdopted)
{
    int alive = 0;
    {
        const qdAutoPointer<Derived> derived(new Derived(alive));
        // The deletion must still go through Derived, or counted isn't destroyed and alive stays
        // 1.
        const qdAutoPointer<const Base> base = derived;
        // Points to a part but shares the count of the whole.
        const qdAutoPointer<int> member(derived, &derived->value);
        EXPECT_EQ(member.GetRefCount(), 3u);
        EXPECT_TRUE(base == derived);
    }
    EXPECT_EQ(alive, 0);
}

TEST(qdAutoPointer, IsEmptyWithoutAnObject)
{
    int alive = 0;
    const qdAutoPointer<Counted> some(new Counted(alive));
    const qdAutoPointer<Counted> none(static_cast<Counted*>(nullptr));
    // Three ways to be empty: made from null, copied from an empty handle, and made from a full
    // one but pointing to null.
    for (const auto& empty : {none, none.DeepCopy(), qdAutoPointer<Counted>(some, nullptr)})
    {
        EXPECT_TRUE(empty.IsNull());
        EXPECT_EQ(empty.GetRefCount(), 0u);
        try
        {
            (void)empty->alive;
            ADD_FAILURE() << "reached through an empty handle";
        }
        catch (const misc::qdException& e)
        {
            EXPECT_EQ(e.GetMessage(), L"Accessing QD_NULL pointer");
            EXPECT_EQ(e.GetCode(), 0u);
        }
    }
    EXPECT_THROW(qdAutoPointer<Counted>().ReleaseOwnership(), misc::qdException);
}

TEST(qdAutoPointer, CopiesTheObjectOnDemand)
{
    const qdAutoPointer<std::vector<int>> original(new std::vector<int>{1, 2});
    const qdAutoPointer<std::vector<int>> shared = original;
    const qdAutoPointer<std::vector<int>> copy = shared.DeepCopy();
    // A const handle still lets its object be changed.
    copy->push_back(3);
    EXPECT_EQ(copy.GetRefCount(), 1u);
    EXPECT_EQ(original->size(), 2u);
}

TEST(qdAutoPointer, LeavesAReleasedObjectAlive)
{
    int alive = 0;
    Counted object(alive);
    {
        qdAutoPointer<Counted> handle(&object);
        const qdAutoPointer<Counted> copy = handle;
        // Keeps the copy from deleting too; otherwise it would delete an object on the stack.
        EXPECT_EQ(handle.ReleaseOwnership(), &object);
        EXPECT_EQ(copy.Get(), &object);
    }
    EXPECT_EQ(alive, 1);
}

TEST(qdAutoPointer, CountsAcrossThreads)
{
    int alive = 0;
    const qdAutoPointer<Counted> shared(new Counted(alive));
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i)
        threads.emplace_back(
            [mine = shared]
            {
                for (int round = 0; round < 20000; ++round)
                {
                    // Each round raises and lowers the count twice, on eight threads at once. A
                    // lost update would leave a wrong count or delete the object too early.
                    qdAutoPointer<Counted> copy = mine;
                    const qdAutoPointer<Counted> another = copy;
                    copy.Reset();
                }
            });
    for (std::thread& thread : threads)
        thread.join();
    threads.clear();
    EXPECT_EQ(shared.GetRefCount(), 1u);
    EXPECT_EQ(alive, 1);
}
} // namespace
