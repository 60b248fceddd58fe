#pragma once

#include <cstdint>

namespace Verifier
{
/// Whether the machine has memory enough for something.
enum class MemoryVerdict : std::int32_t
{
    Enough, ///< and a good share stays free
    Tight,
    MoreThanFree,
    MoreThanTotal ///< it could not be held even if nothing else ran
};

/// The share of all memory, in percent, is what may be in use afterwards.
MemoryVerdict CheckMemoryStatus(std::uint64_t bytes, std::uint32_t percent);
MemoryVerdict CheckMemoryStatus(std::uint64_t bytes, std::uint32_t percent, std::uint64_t total, std::uint64_t used);
} // namespace Verifier
