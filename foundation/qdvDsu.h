#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace Verifier
{
/// Disjoint sets of the numbers from 0 on. The smallest number of a set stands for all of it, so the result doesn't
/// depend on the order of the unions. Threads may unite and ask at the same time.
class qdvDsu
{
public:
    /// Every number alone. Throws when there are more than it can tell apart.
    explicit qdvDsu(std::size_t count);

    std::uint32_t Find(std::uint32_t number);
    void Unite(std::uint32_t a, std::uint32_t b);

private:
    std::vector<std::atomic<std::uint32_t>> m_parents; ///< never above the number itself
};
} // namespace Verifier
