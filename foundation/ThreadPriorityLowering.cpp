/*
 * Pairs each successful StartGivingWay with one StopGivingWay, and calls neither when the object
 * was built disabled.
 */
#include "foundation/ThreadPriorityLowering.h"

#include "platform/qdThreadScheduling.h"

namespace misc
{
ThreadPriorityLowering::ThreadPriorityLowering(bool enable) : m_isLowered(enable && platform::StartGivingWay()) {}

ThreadPriorityLowering::~ThreadPriorityLowering()
{
    if (m_isLowered)
        platform::StopGivingWay();
}
} // namespace misc
