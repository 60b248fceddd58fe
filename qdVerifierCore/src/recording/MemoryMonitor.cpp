/*
 * Keeps the peak of the process's private memory in an atomic that a thread raises at intervals
 * and a question reads and restarts.
 */
#include "qdVerifierCore/src/recording/MemoryMonitor.h"

#include "platform/qdMemoryStatus.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <system_error>

namespace Verifier
{
MemoryMonitor::MemoryMonitor() : m_peak(platform::GetPrivateMemory())
{
    try
    {
        // The thread uses m_peak, which is declared before m_thread and so is destroyed only after
        // the thread has been joined.
        m_thread = std::jthread([this](const std::stop_token& stop) { Watch(stop); });
    }
    catch (const std::system_error&) // no thread is left, so peaks between two questions escape it
    {
    }
}

std::uint64_t MemoryMonitor::GetPeakAndReset()
{
    const std::uint64_t current = platform::GetPrivateMemory();
    // With a peak of 900 and 400 in use now, this returns 900 and the next peak starts from 400.
    return std::max(current, m_peak.exchange(current));
}

void MemoryMonitor::Watch(const std::stop_token& stop)
{
    constexpr std::chrono::milliseconds kInterval(10);
    std::mutex mutex;
    std::condition_variable_any ending;
    std::unique_lock lock(mutex);
    while (!ending.wait_for(lock, stop, kInterval, [&] { return stop.stop_requested(); }))
    {
        const std::uint64_t current = platform::GetPrivateMemory();
        std::uint64_t peak = m_peak;
        // A failed exchange loads the value it found into peak, so a reset in between is compared
        // anew.
        while (peak < current && !m_peak.compare_exchange_weak(peak, current))
        {
        }
    }
}
} // namespace Verifier
