#pragma once

#include <cstddef>

namespace Verifier::SI
{
/// Counts the steps of moves on which a tool turns, for the log.
class StepStatistics
{
public:
    void AddMove(std::size_t steps);

    /// If the setting asks for it. Then counts anew.
    void Print();

private:
    std::size_t m_total = 0;
    std::size_t m_most = 0;
    std::size_t m_moves = 0;
};
} // namespace Verifier::SI
