#pragma once

#include <csignal>
#include <cstdio>

namespace platform
{
/// While it lives, writing to a pipe that nobody reads fails like any other write instead of ending the process.
class qdBrokenPipeGuard
{
public:
    /// Costs some system calls, which a file that is no pipe can do without.
    explicit qdBrokenPipeGuard(bool isNeeded = true) noexcept;
    ~qdBrokenPipeGuard();

    qdBrokenPipeGuard& operator=(qdBrokenPipeGuard&&) = delete;

private:
    bool m_isNeeded;
    bool m_wasPending = false; ///< the signal then is somebody else's
    sigset_t m_previousMask;
};

/// Creates an empty file that only this user can read; fails with `EEXIST` in `errno` when the name is taken.
bool CreatePrivateFile(const char* path);

/// Waits until the file's content is on the disk; returns false when it can't get there.
bool SyncToDisk(std::FILE* file);
} // namespace platform
