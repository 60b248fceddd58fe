#pragma once

#include <chrono>

namespace misc
{
/// A stopwatch that runs from its construction on. All times are in seconds.
class qdPerformanceTimer
{
public:
    void Start() { m_start = Clock::now(); }

    /// The time since the start, which stays the same: asking again gives a longer one.
    double GetElapsed() const { return std::chrono::duration<double>(Clock::now() - m_start).count(); }
    double Stop() const { return GetElapsed(); }

private:
    using Clock = std::chrono::steady_clock;

    Clock::time_point m_start = Clock::now();
};
} // namespace misc
