#pragma once

#include <array>
#include <cstdint>

namespace Verifier
{
/// Counts how often the host has used each function for handing in moves.
class qdvCutMethodStats
{
public:
    enum Method
    {
        Cut,
        BufferedCut,
        CircularCut,
        BufferedCircularCut,
        CircularSweepCut,
        BufferedCircularSweepCut,
        SimulateBufferedCuts,
        MethodCount
    };

    void Count(Method method) { ++m_counts[method]; }

    /// Writes the numbers to the log and resets them.
    void Report();

private:
    std::array<std::uint32_t, MethodCount> m_counts{};
};

/// Measures how long collision checks with fixtures take.
class qdvCheckTimes
{
public:
    void Add(double seconds);

    /// Writes them to the log.
    void Report() const;

private:
    double m_longest = 0;
    double m_total = 0;
    std::uint64_t m_count = 0;
};
} // namespace Verifier
