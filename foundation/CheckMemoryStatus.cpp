/*
 * Judges whether a number of bytes still fits into memory, by the machine's own figures or by
 * given ones.
 */
#include "foundation/CheckMemoryStatus.h"

#include "platform/qdMemoryStatus.h"

namespace Verifier
{
MemoryVerdict CheckMemoryStatus(std::uint64_t bytes, std::uint32_t percent)
{
    const platform::MemoryStatus status = platform::GetMemoryStatus();
    if (status.GetTotal() == 0) // unknown
        return MemoryVerdict::Enough;
    return CheckMemoryStatus(bytes, percent, status.GetTotal(), status.GetTotal() - status.GetAvailable());
}

MemoryVerdict CheckMemoryStatus(std::uint64_t bytes, std::uint32_t percent, std::uint64_t total, std::uint64_t used)
{
    if (bytes > total)
        return MemoryVerdict::MoreThanTotal;
    // With a total of 1000, 500 used and 80 percent, the limit is 800: 200 bytes are Enough, 400
    // Tight, 500 MoreThanFree.
    if (used + bytes < total / 100 * percent)
        return MemoryVerdict::Enough;
    return used + bytes < total ? MemoryVerdict::Tight : MemoryVerdict::MoreThanFree;
}
} // namespace Verifier
