#pragma once

#include <array>
#include <cstdint>

namespace Verifier
{
/// How often the host has used each way to hand in moves.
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

    /// Writes the numbers to the log, and begins anew.
    void Report();

private:
    std::array<std::uint32_t, MethodCount> m_counts{};
};
} // namespace Verifier
