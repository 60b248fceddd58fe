/*
 * Checks the conversion between UTF-8 and wide strings. Valid text must survive both ways, bytes
 * that form no valid character become one character each, and wide units that are no character
 * turn into question marks.
 */
#include "platform/qdTextEncoding.h"

#include <gtest/gtest.h>

namespace
{
TEST(qdTextEncoding, KeepsEveryCharacter)
{
    // The samples sit at the first and last characters of each encoded length. Strings with a
    // given length keep the zero in the middle.
    const std::pair<std::string, std::wstring> cases[] = {
        {"", L""},
        {std::string("a\0b", 3), std::wstring(L"a\0b", 3)},
        {"\x7F\xC2\x80\xDF\xBF", L"\x7F\u0080\u07FF"},
        {"\xE0\xA0\x80\xEF\xBF\xBD", L"\u0800\uFFFD"},
        {"\xF0\x90\x80\x80\xF4\x8F\xBF\xBF", L"\U00010000\U0010FFFF"},
    };
    for (const auto& [narrow, wide] : cases)
    {
        EXPECT_EQ(platform::WideFromNarrow(narrow), wide);
        EXPECT_EQ(platform::NarrowFromWide(wide), narrow);
    }
}

TEST(qdTextEncoding, LetsStrayBytesStandForThemselves)
{
    // The first literal is split because the e would otherwise count as another digit of the
    // escape before it.
    const std::pair<const char*, const wchar_t*> cases[] = {
        {"Gr\xF6\xDF"
         "e",
            L"Gr\u00F6\u00DFe"},                           // Latin-1
        {"\xC0\xAF", L"\u00C0\u00AF"},                     // longer than it needs to be
        {"\xE0\x9F\xBF", L"\u00E0\u009F\u00BF"},           // the same with three bytes
        {"\xED\xA0\x80", L"\u00ED\u00A0\u0080"},           // a surrogate
        {"\xF4\x90\x80\x80", L"\u00F4\u0090\u0080\u0080"}, // beyond the last character
        {"\xE2\x82", L"\u00E2\u0082"},                     // cut off
    };
    for (const auto& [narrow, wide] : cases)
        EXPECT_EQ(platform::WideFromNarrow(narrow), wide);
}

TEST(qdTextEncoding, JoinsSurrogatesAndMarksWhatIsNoCharacter)
{
    const auto narrow = [](std::initializer_list<int> units)
    { return platform::NarrowFromWide(std::wstring(units.begin(), units.end())); };
    // The pair stands for 0x10000 + 0x3D * 0x400 + 0x200 = 0x1F600, which takes four bytes.
    EXPECT_EQ(narrow({0xD83D, 0xDE00}), "\xF0\x9F\x98\x80");
    // The a parts the two halves, so each is marked alone, as is the value just past 0x10FFFF.
    EXPECT_EQ(narrow({0xD83D, 'a', 0xDE00, 0x110000}), "?a??");
}
} // namespace
