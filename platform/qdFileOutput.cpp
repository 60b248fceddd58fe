#include "platform/qdFileOutput.h"

#include <cerrno>
#include <ctime>

#include <pthread.h>
#include <unistd.h>

namespace platform
{
namespace
{
sigset_t BrokenPipeSet()
{
    sigset_t set;
    sigemptyset(&set);
    sigaddset(&set, SIGPIPE);
    return set;
}

bool IsBrokenPipePending()
{
    sigset_t pending;
    sigpending(&pending);
    return sigismember(&pending, SIGPIPE) == 1;
}
} // namespace

qdBrokenPipeGuard::qdBrokenPipeGuard() noexcept : m_wasPending(IsBrokenPipePending())
{
    const sigset_t brokenPipe = BrokenPipeSet();
    pthread_sigmask(SIG_BLOCK, &brokenPipe, &m_previousMask);
}

qdBrokenPipeGuard::~qdBrokenPipeGuard()
{
    const int reason = errno;
    if (!m_wasPending && IsBrokenPipePending())
    {
        const sigset_t brokenPipe = BrokenPipeSet();
        const timespec atOnce = {};
        sigtimedwait(&brokenPipe, nullptr, &atOnce);
    }
    pthread_sigmask(SIG_SETMASK, &m_previousMask, nullptr);
    errno = reason;
}

bool SyncToDisk(std::FILE* file)
{
    return fsync(fileno(file)) == 0 || errno == EINVAL || errno == ENOTSUP; // pipes and devices have no disk
}
} // namespace platform
