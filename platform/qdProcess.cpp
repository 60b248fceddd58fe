/*
 * Wraps the system calls for process and thread numbers and for fork handlers.
 */
#include "platform/qdProcess.h"

#include <pthread.h>
#include <unistd.h>

namespace platform
{
int GetProcessId()
{
    return getpid();
}

int GetThreadId()
{
    return gettid();
}

void CallInForks(void (*action)())
{
    // The third handler runs in the child only.
    pthread_atfork(nullptr, nullptr, action);
}

void CallAroundForks(void (*before)(), void (*after)())
{
    pthread_atfork(before, after, after);
}
} // namespace platform
