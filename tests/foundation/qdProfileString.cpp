/*
 * Checks the lookup of a value by section and key in an INI file that mixes line ends, comments,
 * quotes and blanks. A missing file, section or key leads to the default.
 */
#include "foundation/qdProfileString.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace
{
TEST(ReadProfileString, FindsTheValueOfAKeyInItsSection)
{
    const std::string file = testing::TempDir() + "qdProfileString.ini";
    // The temporary stream closes the file at the end of this statement, so the text is complete
    // before it is read.
    std::ofstream(file) << "Color = outside\r\n"
                           "[Tool]\r\n"
                           ";Color = commented\r\n"
                           " Color =  255, 0 \r\n"
                           "Name = \" quoted \"\r\n"
                           "Empty =\r\n"
                           "no sign\r\n"
                           "[ Stock ]\n"
                           "Color = gr\xC3\xBCn\n"
                           "[tool]\n"
                           "Late = too late";

    struct Case
    {
        const wchar_t *section, *key, *expected;
    };
    // Case is ignored, and an empty value is not replaced by the default. Only the first section
    // of a name counts, so Late in the second one isn't found.
    const Case cases[] = {
        {L"TOOL", L"color", L"255, 0"},
        {L"Stock", L"Color", L"gr\u00FCn"},
        {L"Tool", L"Name", L" quoted "},
        {L"Tool", L"Empty", L""},
        {L"Tool", L"Late", L"default"},
        {L"Holder", L"Color", L"default"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(misc::ReadProfileString(c.section, c.key, L"default", file, 100), c.expected);
    EXPECT_EQ(misc::ReadProfileString(L"Tool", L"Color", L"default", file, 3), L"255");

    std::filesystem::remove(file);
    // The length limit applies to the default as well: 3 characters of "default" are "def".
    EXPECT_EQ(misc::ReadProfileString(L"Tool", L"Color", L"default", file, 3), L"def");
}
} // namespace
