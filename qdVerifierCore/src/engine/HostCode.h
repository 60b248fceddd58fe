#pragma once

#include "qdVerifierCore/src/engine/CallLock.h"

#include <utility>

namespace Verifier
{
/// Create this object around a call of the host's own code, at a point where nothing is half done, so that the host may
/// even change the engine.
class HostCode
{
public:
    explicit HostCode(const CallLock& engine) : m_pause(engine, false), m_before(std::exchange(s_isRunning, true)) {}
    ~HostCode() { s_isRunning = m_before; }
    HostCode& operator=(HostCode&&) = delete;

    /// Sets whether host code runs on this thread, and returns the old value. Each call of the host sets it to false
    /// until it ends.
    static bool SetRunning(bool isRunning) { return std::exchange(s_isRunning, isRunning); }

private:
    static inline thread_local bool s_isRunning = false;

    const CallLock::AtWork m_pause;
    const bool m_before;
};
} // namespace Verifier
