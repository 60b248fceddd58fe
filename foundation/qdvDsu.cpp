#include "foundation/qdvDsu.h"

#include "foundation/qdException.h"

#include <limits>
#include <utility>

namespace Verifier
{
namespace
{
std::size_t CheckCount(std::size_t count)
{
    if (count > std::numeric_limits<std::uint32_t>::max())
        misc::ThrowException("The stock has too many nails to be split into chunks.");
    return count;
}
} // namespace

qdvDsu::qdvDsu(std::size_t count) : m_parents(CheckCount(count))
{
    for (std::uint32_t number = 0; number < count; ++number)
        m_parents[number].store(number, std::memory_order_relaxed);
}

std::uint32_t qdvDsu::Find(std::uint32_t number)
{
    for (;;)
    {
        std::uint32_t parent = m_parents[number].load(std::memory_order_relaxed);
        if (parent == number)
            return number;
        const std::uint32_t grandparent = m_parents[parent].load(std::memory_order_relaxed);
        if (grandparent != parent) // the next search is shorter; it does no harm when another thread was faster
            m_parents[number].compare_exchange_weak(parent, grandparent, std::memory_order_relaxed);
        number = grandparent;
    }
}

void qdvDsu::Unite(std::uint32_t a, std::uint32_t b)
{
    for (;;)
    {
        a = Find(a);
        b = Find(b);
        if (a == b)
            return;
        if (a < b)
            std::swap(a, b);
        std::uint32_t expected = a; // unless another thread has just put it below a smaller one
        if (m_parents[a].compare_exchange_strong(expected, b, std::memory_order_relaxed))
            return;
    }
}
} // namespace Verifier
