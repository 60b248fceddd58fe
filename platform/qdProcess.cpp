#include "platform/qdProcess.h"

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
} // namespace platform
