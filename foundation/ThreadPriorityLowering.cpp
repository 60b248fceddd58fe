#include "foundation/ThreadPriorityLowering.h"

#include <algorithm>

namespace misc
{
namespace
{
thread_local int t_priority = kNormalThreadPriority;
} // namespace

int GetCurrentThreadPriority()
{
    return t_priority;
}

void LowerCurrentThreadPriority()
{
    t_priority = std::min(t_priority, kLowThreadPriority);
}

ThreadPriorityLowering::ThreadPriorityLowering(bool enable) : m_savedPriority(t_priority)
{
    if (enable)
        LowerCurrentThreadPriority();
}

ThreadPriorityLowering::~ThreadPriorityLowering()
{
    t_priority = m_savedPriority;
}
} // namespace misc
