#pragma once

#include <cstdint>

namespace Verifier
{
/// The stretch of a move that one linear segment stands for: 0 ≤ start ≤ end ≤ 1. What breaks that throws.
class qdvInterpolationInterval
{
public:
    qdvInterpolationInterval() = default;
    qdvInterpolationInterval(float start, float end) : m_start(start), m_end(end) { Validate(); }

    /// Step k of n equal ones; the whole move when n is 0.
    static qdvInterpolationInterval FromStepCount(std::uint64_t step, std::uint64_t totalSteps);

    float GetStart() const { return m_start; }
    float GetEnd() const { return m_end; }

    /// Narrows the interval to a part of it, whose ends are given relative to the interval.
    void Restrict(float start, float end);

private:
    void Validate() const;

    float m_start = 0;
    float m_end = 1;
};
} // namespace Verifier
