/*
 * Creates and syncs files, and keeps `SIGPIPE` from ending the process. The guard blocks the
 * signal for its thread, removes one that arose meanwhile and then restores the old mask.
 */
#include "platform/qdFileOutput.h"

#include <cerrno>
#include <ctime>

#include <fcntl.h>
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

qdBrokenPipeGuard::qdBrokenPipeGuard(bool isNeeded) noexcept : m_isNeeded(isNeeded)
{
    if (!m_isNeeded)
        return;
    // This must be known before the block, so that the destructor can leave a signal that was
    // already waiting.
    m_wasPending = IsBrokenPipePending();
    const sigset_t brokenPipe = BrokenPipeSet();
    pthread_sigmask(SIG_BLOCK, &brokenPipe, &m_previousMask);
}

qdBrokenPipeGuard::~qdBrokenPipeGuard()
{
    if (!m_isNeeded)
        return;
    // The caller may still want the reason of its failed write, which the calls below could
    // overwrite.
    const int reason = errno;
    // A new signal has to be taken before the mask is restored, or it would be delivered at that
    // moment. The timeout of zero keeps this from waiting.
    if (!m_wasPending && IsBrokenPipePending())
    {
        const sigset_t brokenPipe = BrokenPipeSet();
        const timespec atOnce = {};
        sigtimedwait(&brokenPipe, nullptr, &atOnce);
    }
    pthread_sigmask(SIG_SETMASK, &m_previousMask, nullptr);
    errno = reason;
}

bool CreatePrivateFile(const char* path)
{
    // `O_EXCL` makes the check for the name and the creation one step.
    const int file = open(path, O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, S_IRUSR | S_IWUSR);
    return file >= 0 && close(file) == 0;
}

bool SyncToDisk(std::FILE* file)
{
    return fsync(fileno(file)) == 0 || errno == EINVAL || errno == ENOTSUP; // pipes and devices have no disk
}
} // namespace platform
