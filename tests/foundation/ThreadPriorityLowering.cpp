#include "foundation/ThreadPriorityLowering.h"

#include <gtest/gtest.h>

namespace
{
using misc::GetCurrentThreadPriority;
using misc::ThreadPriorityLowering;

TEST(ThreadPriorityLowering, LastsAsLongAsItsScope)
{
    {
        const ThreadPriorityLowering none(false);
        EXPECT_EQ(GetCurrentThreadPriority(), misc::kNormalThreadPriority);
        const ThreadPriorityLowering outer(true);
        {
            const ThreadPriorityLowering inner(true);
        }
        EXPECT_EQ(GetCurrentThreadPriority(), misc::kLowThreadPriority);
    }
    EXPECT_EQ(GetCurrentThreadPriority(), misc::kNormalThreadPriority);
}
} // namespace
