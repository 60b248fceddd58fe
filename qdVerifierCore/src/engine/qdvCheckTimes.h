#pragma once

#include <cstdint>

namespace Verifier
{
/// How long the checks of fixtures take.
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
