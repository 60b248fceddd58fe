/*
 * Maps between the library's numbers and the file's with a list of gaps in rising order. Both
 * directions search from the newest gap and move the library's count on.
 */
#include "foundation/streams/qdObjectNumbers.h"

#include <ranges>

namespace misc
{
std::uint32_t qdObjectNumbers::Take()
{
    const std::uint32_t shift = m_gaps.empty() ? 0 : m_gaps.back().shift;
    // Numbers taken in a row share a gap: after the library's 0 and 1, two calls give 2 and 3, and
    // its own 2 becomes 4.
    if (m_gaps.empty() || m_gaps.back().next != m_next)
        m_gaps.push_back({m_next, shift});
    ++m_gaps.back().shift;
    return m_next + shift;
}

std::uint32_t qdObjectNumbers::ToFile(std::uint32_t number)
{
    Count(number);
    for (const auto& [next, shift] : m_gaps | std::views::reverse)
        if (number >= next)
            return number + shift;
    return number;
}

std::optional<std::uint32_t> qdObjectNumbers::FromFile(std::uint32_t number)
{
    std::uint32_t shift = 0;
    std::uint32_t end = UINT32_MAX; // of what the library counted before the next gap
    for (const Gap& gap : m_gaps | std::views::reverse)
    {
        if (number >= gap.next + gap.shift)
        {
            shift = gap.shift;
            break;
        }
        end = gap.next;
    }
    // In that example, 3 from the file isn't below the gap's start at 2, so it was a taken one.
    if (number - shift >= end)
        return std::nullopt;
    Count(number - shift);
    return number - shift;
}
} // namespace misc
