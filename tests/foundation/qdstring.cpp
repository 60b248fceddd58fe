/*
 * Checks the string class, its conversions from and to numbers, and the debug line writer.
 * Formatting is tested up to its length limit, where ToString raises an error and FormatNumber
 * falls back to zero. Parsing is tested with trailing text, at the limits of the types and with
 * texts that hold no number.
 */
#include "foundation/qdstring.h"

#include "foundation/FormatToString.h"
#include "foundation/qdException.h"
#include "platform/qdDebugOutput.h"
#include "tests/GetError.h"

#include <boost/format.hpp>
#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <fstream>
#include <limits>
#include <sstream>

namespace
{
using misc::FormatNumber;
using misc::qdstring;
using misc::ToString;

TEST(qdstring, HoldsWideTextAndMakesNarrowOnDemand)
{
    // The narrow std::string holds three characters but is read only up to its zero, so just the 8
    // arrives.
    const qdstring text = qdstring("Fr\xC3\xA4ser ") + L"\u00D8" + qdstring(std::string("8\0x", 3));
    EXPECT_EQ(text, L"Fr\u00E4ser \u00D88");
    EXPECT_EQ(text.WideToAnsi(), "Fr\xC3\xA4ser \xC3\x98"
                                 "8");

    const qdstring withZero(std::wstring(L"a\0b", 3));
    // A wide string keeps a zero inside it. ToUtf8 ends there, while WideToAnsi converts all three
    // characters.
    EXPECT_EQ(withZero.size(), 3u);
    EXPECT_EQ(withZero.ToUtf8(), "a");
    EXPECT_EQ(withZero.WideToAnsi().size(), 3u);
    EXPECT_EQ(qdstring::AnsiToWide("abc", 2), L"ab");
    EXPECT_TRUE(qdstring(static_cast<const char*>(nullptr)).empty());
}

TEST(ToString, WritesNumbers)
{
    EXPECT_EQ(ToString(std::int32_t(-1)), L"-1");
    EXPECT_EQ(ToString(std::uint32_t(4294967295)), L"4294967295");
    EXPECT_EQ(ToString(std::numeric_limits<std::int64_t>::min()), L"-9223372036854775808");
    EXPECT_EQ(ToString(std::numeric_limits<std::uint64_t>::max()), L"18446744073709551615");
    // A precision of 0 doesn't mean no decimals but the usual six.
    EXPECT_EQ(ToString(1.5, 0), L"1.500000");
    EXPECT_EQ(ToString(1.5, 2), L"1.50");
    EXPECT_EQ(ToString(0.1f, 9), L"0.100000001");
    EXPECT_EQ(ToString(-0.0, 1), L"-0.0");
    EXPECT_EQ(ToString(boost::wformat(L"%1% of %2%") % 1 % 2), L"1 of 2");
}

TEST(ToString, RefusesWhatIsLongerThanItsBuffer)
{
    // "1." and 1021 decimals make 1023 characters, the longest text accepted; one more decimal
    // raises the error.
    EXPECT_EQ(ToString(1.0, 1021).size(), 1023u);
    EXPECT_EQ(GetErrorCode([] { ToString(1.0, 1022); }), 2576u);
    EXPECT_EQ(FormatNumber(1.0, 1022, false), L"0.0");
    EXPECT_EQ(FormatNumber(1.0, 1022, true), L"0");
}

TEST(FormatNumber, TrimsOnlyBehindThePoint)
{
    // Without a point the zeros belong to the number, so "100" stays whole. The point goes when no
    // decimals are left, and the sign of a negative zero remains.
    const std::pair<const wchar_t*, const wchar_t*> cases[] = {{L"12.500000", L"12.5"}, {L"3.000000", L"3"},
        {L"-0.000000", L"-0"}, {L"100.0", L"100"}, {L"100", L"100"}, {L"0", L"0"}, {L"", L""}};
    for (const auto& [text, expected] : cases)
    {
        qdstring trimmed = text;
        misc::TrimTrailingZeros(trimmed);
        EXPECT_EQ(trimmed, expected);
    }
    EXPECT_EQ(FormatNumber(0.25, 0, true), L"0.25");
    EXPECT_EQ(FormatNumber(2.0, 3, true), L"2");
    EXPECT_EQ(FormatNumber(2.0, 3, false), L"2.000");
}

TEST(FromString, ReadsTheNumberThatATextStartsWith)
{
    std::int32_t integer = 0;
    misc::FromString(L" +12abc", integer);
    EXPECT_EQ(integer, 12);
    misc::FromString(L"-2147483648", integer);
    EXPECT_EQ(integer, std::numeric_limits<std::int32_t>::min());
    // The last text is one above the largest std::int32_t; it is refused rather than wrapped or
    // clamped.
    for (const wchar_t* text : {L"", L"abc", L"+-1", L"2147483648"})
        EXPECT_EQ(GetErrorCode([&] { misc::FromString(text, integer); }), 2579u) << qdstring(text).WideToAnsi();

    float number = 0;
    misc::FromString(L"-1.25e2mm", number);
    EXPECT_EQ(number, -125.0f);
    // 1e-60 is too small for a float but not for a double, 1e-400 is too small for both. Either
    // way the result is 0 and no error; numbers that are too large become infinite in the same
    // way.
    for (const wchar_t* text : {L"1e-60", L"1e-400"})
    {
        misc::FromString(text, number);
        EXPECT_EQ(number, 0.0f);
    }
    for (const wchar_t* text : {L"1e60", L"1e400"})
    {
        misc::FromString(text, number);
        EXPECT_TRUE(std::isinf(number));
    }
    EXPECT_EQ(GetErrorCode([&] { misc::FromString(L"mm", number); }), 2579u);
}

TEST(WriteDebugLine, GoesToTheStreamOrToTheDebugger)
{
    std::wstring seen;
    const auto previous = platform::SetDebugOutputSink([&](std::wstring_view text) { seen += text; });
    std::wostringstream stream;
    misc::WriteDebugLine(&stream, "to the stream");
    misc::WriteDebugLine(nullptr, L"to the debugger");
    platform::SetDebugOutputSink(previous);

    EXPECT_EQ(stream.str(), L"to the stream\n");
    EXPECT_EQ(seen, L"to the debugger\n");
}

TEST(WriteDebugLine, SpellsLettersThatNotEveryStreamTakes)
{
    const std::string name = testing::TempDir() + "qd-plain-log";
    // In the default C locale a wide file stream can't convert these letters. A failed conversion
    // would put the stream into an error state, and the text written afterwards would be lost.
    std::wofstream stream(name);
    misc::WriteDebugLine(&stream, L"Gr\u00f6\u00dfe \U0001f600");
    // The file is read while the stream is still open, so it has to be flushed first.
    stream << L"more" << std::flush;
    std::stringstream written;
    written << std::ifstream(name).rdbuf();
    std::remove(name.c_str());
    EXPECT_EQ(written.str(), "Gr\\u00f6\\u00dfe \\U0001f600\nmore");
}
} // namespace
