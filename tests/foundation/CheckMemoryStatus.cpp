/*
 * Checks the verdict at both ends of its range of bytes.
 */
#include "foundation/CheckMemoryStatus.h"

#include <gtest/gtest.h>

namespace
{
using namespace Verifier;

TEST(CheckMemoryStatus, ComparesWithWhatIsFreeAndWithAll)
{
    // The limit is 85 percent: 300 + 550 = 850 of 1000. The greatest number must not wrap around
    // when the 300 are added.
    const struct
    {
        std::uint64_t bytes;
        MemoryVerdict verdict;
    } cases[] = {{549, MemoryVerdict::Enough}, {550, MemoryVerdict::Tight}, {699, MemoryVerdict::Tight},
        {700, MemoryVerdict::MoreThanFree}, {1000, MemoryVerdict::MoreThanFree}, {1001, MemoryVerdict::MoreThanTotal},
        {~std::uint64_t(0), MemoryVerdict::MoreThanTotal}};
    for (const auto& [bytes, verdict] : cases)
        EXPECT_EQ(CheckMemoryStatus(bytes, 85, 1000, 300), verdict) << bytes;
}
} // namespace
