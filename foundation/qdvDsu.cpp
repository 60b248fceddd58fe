#include "foundation/qdvDsu.h"

#include "foundation/qdException.h"

#include <algorithm>
#include <limits>
#include <numeric>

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

qdvDsu::qdvDsu(std::size_t count) : m_parents(CheckCount(count)), m_setCount(count)
{
    std::iota(m_parents.begin(), m_parents.end(), 0);
}

void qdvDsu::Unite(std::uint32_t a, std::uint32_t b)
{
    const auto [first, last] = std::minmax({Find(a), Find(b)});
    m_setCount -= first != last;
    m_parents[last] = first;
}
} // namespace Verifier
