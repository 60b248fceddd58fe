#pragma once

#include <atomic>
#include <cstdint>
#include <thread>

namespace Verifier
{
/// Watches how much memory the process has for itself. It looks every 10 milliseconds, so shorter peaks may escape it.
class MemoryMonitor
{
public:
    MemoryMonitor();

    /// The most since the last question, in bytes.
    std::uint64_t GetPeakAndReset();

private:
    void Watch(const std::stop_token& stop);

    std::atomic<std::uint64_t> m_peak;
    std::jthread m_thread;
};
} // namespace Verifier
