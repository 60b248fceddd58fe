#pragma once

namespace misc
{
inline constexpr int kNormalThreadPriority = 0;
inline constexpr int kLowThreadPriority = -1;

/// How much the calling thread's work matters. Only a note that the thread keeps: without privileges a thread of the
/// system can become slower but never fast again, and the host's own threads pass through here.
int GetCurrentThreadPriority();

/// For threads that do nothing but heavy work until they end.
void LowerCurrentThreadPriority();

/// Heavy work in a parallel region: each worker holds an enabled one.
class ThreadPriorityLowering
{
public:
    explicit ThreadPriorityLowering(bool enable);
    ~ThreadPriorityLowering();

    ThreadPriorityLowering(const ThreadPriorityLowering&) = delete;
    ThreadPriorityLowering& operator=(const ThreadPriorityLowering&) = delete;

private:
    int m_savedPriority;
};
} // namespace misc
