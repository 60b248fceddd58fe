/*
 * Keeps the larger boxes in step with a list that changes at its end, working upwards from the
 * boxes themselves until a level holds just one.
 */
#include "qdVerifierGeom/OrderedBoxes.h"

namespace Verifier
{
void OrderedBoxes::Add(const Box& box)
{
    std::size_t index = GetCount();
    for (std::size_t level = 0; level == 0 || m_levels[level - 1].size() > 1; ++level, index /= kInBox)
    {
        // Starts with the box that was around all until now: when box 8 joins, the one around 0 to
        // 7.
        if (level == m_levels.size())
            m_levels.emplace_back(1, m_levels[level - 1].front());
        m_levels[level].resize(std::max(m_levels[level].size(), index + 1));
        m_levels[level][index].Extend(box);
    }
}

void OrderedBoxes::ExtendLast(const Box& box)
{
    for (Level& level : m_levels)
        level.back().Extend(box);
}

void OrderedBoxes::Truncate(std::size_t count)
{
    m_levels.front().resize(count);
    for (std::size_t i = 1; i < m_levels.size(); ++i)
    {
        const Level& inside = m_levels[i - 1];
        if (inside.size() <= 1)
            return m_levels.resize(i);
        m_levels[i].resize((inside.size() + kInBox - 1) / kInBox);
        // Extending can't shrink a box, so the last one is built anew from what is left inside.
        m_levels[i].back() = Box();
        for (std::size_t k = (m_levels[i].size() - 1) * kInBox; k < inside.size(); ++k)
            m_levels[i].back().Extend(inside[k]);
    }
}
} // namespace Verifier
