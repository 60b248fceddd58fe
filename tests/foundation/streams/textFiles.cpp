/*
 * Checks the wide text file streams: the bytes they store, what they read from foreign files, and
 * how they report errors. In text mode a line feed is stored as carriage return and line feed, and
 * UTF-16 files start with the mark FF FE. Binary mode does neither. Write and Read handle a whole
 * file in one go, and most tests compare their results with the raw bytes.
 */
#include "foundation/streams/qdIFStream.h"
#include "foundation/streams/qdOFStream.h"
#include "tests/foundation/streams/StreamTesting.h"

#include <gtest/gtest.h>

#include <iterator>
#include <locale>

namespace
{
using misc::qdFileEncoding;
using misc::qdIFStream;
using misc::qdOFStream;
using namespace std::string_literals;

constexpr auto kOneByte = qdFileEncoding::OneByte;
constexpr auto kUtf16 = qdFileEncoding::Utf16;

bool Write(const std::string& name, const std::wstring& text, std::ios::openmode mode, qdFileEncoding encoding)
{
    qdOFStream file;
    file.open(name, mode, encoding);
    file << text;
    // Buffered text may fail only when it is written out, so the state is tested after closing.
    file.close();
    return file.good();
}

std::wstring Read(const std::string& name, std::ios::openmode mode = std::ios::in)
{
    qdIFStream file(name, mode);
    return {std::istreambuf_iterator<wchar_t>(file), {}};
}

TEST(TextFiles, StoreTheirEncoding)
{
    const TemporaryFolder folder;
    const std::string name = folder.File("text");
    // U+1F600 is stored as the pair D83D DE00, and the byte 0D inside U+010D must not be taken for
    // a carriage return. In binary mode each character is one byte, even though the encoding given
    // is UTF-16.
    const struct
    {
        std::wstring text;
        std::ios::openmode mode;
        qdFileEncoding encoding;
        std::string bytes;
    } cases[] = {
        {L"a\nb", std::ios::out, kUtf16, "\xFF\xFE"s + "a\0\r\0\n\0b\0"s},
        {L"\u010D\U0001F600", std::ios::out, kUtf16, "\xFF\xFE\x0D\x01\x3D\xD8\x00\xDE"s},
        {L"a\n\xE4", std::ios::out, kOneByte, "a\r\n\xE4"},
        {L"\r\n\0\xFF"s, std::ios::binary, kUtf16, "\r\n\0\xFF"s},
        {L"", std::ios::out, kUtf16, "\xFF\xFE"},
        {L"", std::ios::out, kOneByte, ""},
    };
    for (const auto& c : cases)
    {
        EXPECT_TRUE(Write(name, c.text, c.mode, c.encoding));
        EXPECT_EQ(LoadBytes(name), c.bytes);
        EXPECT_EQ(Read(name, c.mode), c.text);
    }
}

TEST(TextFiles, ReadWhatOthersWrote)
{
    const TemporaryFolder folder;
    const std::string name = folder.File("text");
    const std::pair<std::string, std::wstring> cases[] = {
        {"\xFE\xFF\0a"s, L"\xFE\xFF\0a"s},                      // the other byte order isn't known
        {"\xFF\xFE"s + "a\0\r\0b\0c"s, L"ab"},                  // a lone carriage return, half a character
        {"\xFF\xFE"s + "\x3D\xD8" + "a\0"s, L"\xD83D" + L"a"s}, // half a pair
        {"a\rb\nc\r\n", L"a\rb\nc\n"},
        {"\xEF\xBB", L"\xEF\xBB"},
    };
    for (const auto& [bytes, text] : cases)
    {
        StoreBytes(name, bytes);
        EXPECT_EQ(Read(name), text);
    }

    StoreBytes(name, "\xEF\xBB\xBFtext");
    EXPECT_EQ(MessageOf([&] { Read(name); }), L"UTF-8 encoding is not supported");
    EXPECT_EQ(MessageOf([&] { Read(folder.File("none")); }),
        L"File: " + misc::qdstring(folder.File("none")).ToWString() + L" couldn't be opened.No such file or directory");
    // In binary mode a missing file only sets the fail state, while text mode throws.
    EXPECT_TRUE(qdIFStream(folder.File("none"), std::ios::binary).fail());
}

TEST(TextFiles, GrowUnderOneMark)
{
    const TemporaryFolder folder;
    const std::string name = folder.File("text");
    // The second round finds the file already filled and must not add another mark.
    for (const wchar_t* text : {L"a", L"b"})
        EXPECT_TRUE(Write(name, text, std::ios::out | std::ios::app, kUtf16));
    EXPECT_EQ(LoadBytes(name), "\xFF\xFE"s + "a\0b\0"s);
}

TEST(TextFiles, KeepTheirEncodingWhenTheyAreOpenedTwice)
{
    const TemporaryFolder folder;
    const std::string name = folder.File("text");
    qdOFStream file;
    file.open(name, std::ios::out, kUtf16);
    file.open(folder.File("other"), std::ios::out, kOneByte);
    EXPECT_TRUE(file.fail());
    // Output is ignored while the stream is in a failed state. Once cleared, it still belongs to
    // the first file and its encoding.
    file.clear();
    file << L"a";
    file.close();
    EXPECT_EQ(LoadBytes(name), "\xFF\xFE"s + "a\0"s);
}

TEST(TextFiles, ReportWhatTheyCannotWrite)
{
    const TemporaryFolder folder;
    const std::string name = folder.File("text");
    EXPECT_FALSE(Write(name, L"\u0100", std::ios::out, kOneByte));
    // The character 0x1A is refused in a text file although UTF-16 could represent it.
    EXPECT_FALSE(Write(name, L"\x1A", std::ios::out, kUtf16));
    EXPECT_FALSE(Write(folder.File("none/text"), L"", std::ios::out, kOneByte));
    EXPECT_FALSE(Write("/dev/full", L"a", std::ios::out, kOneByte));
}

TEST(TextFiles, WriteNumbersTheSameInEveryCountry)
{
    struct Comma : std::numpunct<wchar_t>
    {
        wchar_t do_decimal_point() const override { return L','; }
    };
    const TemporaryFolder folder;
    const std::string name = folder.File("text");
    // The locale owns the new Comma and deletes it. The global locale is set back before the
    // check, so that a failure doesn't leave it changed for other tests.
    const std::locale previous = std::locale::global(std::locale(std::locale(), new Comma));
    {
        qdOFStream file;
        file.open(name, std::ios::out);
        file << 0.5;
    }
    std::locale::global(previous);
    EXPECT_EQ(LoadBytes(name), "0.5");
}

TEST(TextFiles, TellTheirPositionsInBytes)
{
    const TemporaryFolder folder;
    const std::string name = folder.File("text");
    Write(name, L"a\nbc", std::ios::out, kUtf16);
    qdIFStream file(name);
    // The mark takes bytes 0 and 1, 'a' bytes 2 and 3, and the line end four more, so 'b' starts
    // at 8. Looking at 'b' with peek must not move the position.
    EXPECT_EQ(file.tellg(), 2);
    file.ignore(2);
    EXPECT_EQ(file.peek(), L'b');
    EXPECT_EQ(file.tellg(), 8);
    EXPECT_EQ(file.get(), L'b');
    file.seekg(2);
    EXPECT_EQ(file.get(), L'a');
}
} // namespace
