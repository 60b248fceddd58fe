#pragma once

#include <utility>

namespace Verifier
{
/// Lives while an engine lets the host's own code run in the middle of a call. What that calls is the host's doing,
/// too.
class HostCode
{
public:
    HostCode() : m_before(std::exchange(s_isRunning, true)) {}
    ~HostCode() { s_isRunning = m_before; }
    HostCode(const HostCode&) = delete;
    HostCode& operator=(const HostCode&) = delete;

    /// Whether it runs on this thread. A call that it makes sets that to false as long as it lasts.
    static bool SetRunning(bool isRunning) { return std::exchange(s_isRunning, isRunning); }

private:
    static inline thread_local bool s_isRunning = false;

    const bool m_before;
};
} // namespace Verifier
