#pragma once

#include <cstdint>
#include <numeric>
#include <vector>

namespace misc
{
/// Joins the numbers from 0 on into sets. One of its members stands for each.
class DisjointSets
{
public:
    explicit DisjointSets(std::size_t count) : m_parents(count) { std::iota(m_parents.begin(), m_parents.end(), 0u); }

    std::uint32_t Find(std::uint32_t member)
    {
        while (m_parents[member] != member)
            member = m_parents[member] = m_parents[m_parents[member]];
        return member;
    }

    /// The one that stood for the second set then stands for both.
    void Join(std::uint32_t a, std::uint32_t b) { m_parents[Find(a)] = Find(b); }

private:
    std::vector<std::uint32_t> m_parents;
};
} // namespace misc
