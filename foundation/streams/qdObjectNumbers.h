#pragma once

#include <cstdint>
#include <optional>
#include <vector>

namespace misc
{
/// The numbers of objects in an archive. boost.serialization counts the objects that pass through it, from zero on.
/// Objects that an archive handles without it, because there are millions of them, come in between and move all later
/// numbers on.
class qdObjectNumbers
{
public:
    /// The number of an object that boost.serialization won't see.
    std::uint32_t Take();

    /// From the library's number to the one in the file.
    std::uint32_t ToFile(std::uint32_t number);

    /// And back; none for an object that the library doesn't know.
    std::optional<std::uint32_t> FromFile(std::uint32_t number);

private:
    /// Numbers that were taken together.
    struct Gap
    {
        std::uint32_t next;  ///< the library's number of the object behind them
        std::uint32_t shift; ///< how many were taken up to there
    };

    void Count(std::uint32_t number) { m_next = number == m_next ? number + 1 : m_next; }

    std::vector<Gap> m_gaps;
    std::uint32_t m_next = 0; ///< the library's next new number
};
} // namespace misc
