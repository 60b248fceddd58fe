/*
 * Checks that a text output formats a chain of mixed values and refuses to write without a stream.
 */
#include "foundation/streams/qdTxtOutput.h"

#include "foundation/qdException.h"

#include <gtest/gtest.h>

#include <sstream>

namespace
{
TEST(qdTxtOutput, WritesAChainOfValues)
{
    std::wostringstream stream;
    const misc::qdTxtOutput output = misc::MakeTxtOutputStream(&stream);
    // Floating-point values get six decimals, and narrow and wide texts may be mixed.
    output << true << L"," << 42 << "," << 1.5 << L"," << 0.25f << L"," << std::uint64_t(7) << misc::TxtLineEnd;
    EXPECT_EQ(stream.str(), L"true,42,1.500000,0.250000,7\n");
    EXPECT_THROW(misc::qdTxtOutput() << L"lost", misc::qdException);
}
} // namespace
