#pragma once

namespace misc
{
/// Heavy work in the background or in a parallel region: each worker holds an enabled one, so that the host's windows
/// stay responsive.
class ThreadPriorityLowering
{
public:
    explicit ThreadPriorityLowering(bool enable = true);
    ~ThreadPriorityLowering();

    ThreadPriorityLowering(const ThreadPriorityLowering&) = delete;
    ThreadPriorityLowering& operator=(const ThreadPriorityLowering&) = delete;

private:
    bool m_isLowered;
};
} // namespace misc
