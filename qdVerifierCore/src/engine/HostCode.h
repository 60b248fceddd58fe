#pragma once

#include "qdVerifierCore/src/engine/CallLock.h"

#include <utility>

namespace Verifier
{
/// Lives while an engine lets the host's own code run at a point of a call where it may do anything with the engine.
/// What that calls is the host's doing, too.
class HostCode
{
public:
    explicit HostCode(const CallLock& engine) : m_pause(engine, false), m_before(std::exchange(s_isRunning, true)) {}
    ~HostCode() { s_isRunning = m_before; }
    HostCode& operator=(HostCode&&) = delete;

    /// Whether it runs on this thread. A call that it makes sets that to false as long as it lasts.
    static bool SetRunning(bool isRunning) { return std::exchange(s_isRunning, isRunning); }

private:
    static inline thread_local bool s_isRunning = false;

    const CallLock::AtWork m_pause;
    const bool m_before;
};
} // namespace Verifier
