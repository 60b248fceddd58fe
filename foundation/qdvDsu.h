#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace Verifier
{
/// Disjoint sets of the numbers from 0 on. The smallest number of a set stands for all of it, so the result doesn't
/// depend on the order of the unions. One thread at a time may ask, too.
class qdvDsu
{
public:
    /// Every number alone. Throws when there are more than it can tell apart.
    explicit qdvDsu(std::size_t count);

    std::uint32_t Find(std::uint32_t number)
    {
        while (m_parents[number] != number)
            number = m_parents[number] = m_parents[m_parents[number]]; // the next search is shorter
        return number;
    }
    void Unite(std::uint32_t a, std::uint32_t b);
    std::size_t GetSetCount() const { return m_setCount; }

private:
    std::vector<std::uint32_t> m_parents; ///< never above the number itself
    std::size_t m_setCount;
};
} // namespace Verifier
