#pragma once

#include "platform/qdThreadScheduling.h"

namespace misc
{
/// For heavy work in the background, and for threads that help: each holds an enabled one, so that the host's windows
/// stay responsive.
class ThreadPriorityLowering
{
public:
    explicit ThreadPriorityLowering(bool enable = true) : m_isLowered(enable && platform::StartGivingWay()) {}
    ~ThreadPriorityLowering()
    {
        if (m_isLowered)
            platform::StopGivingWay();
    }

    ThreadPriorityLowering& operator=(ThreadPriorityLowering&&) = delete;

private:
    bool m_isLowered;
};
} // namespace misc
