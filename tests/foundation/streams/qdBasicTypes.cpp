/*
 * Checks how single values and texts are laid out in a stream and read back. A test writes with
 * qdBOBasicTypes, or puts raw bytes into a memory stream with Fill, goes back to position 0 and
 * reads with qdBIBasicTypes. The reader has to be given the format the data were written in, since
 * the bytes themselves don't tell it.
 */
#include "foundation/qdException.h"
#include "foundation/streams/qdBIBasicTypes.h"
#include "foundation/streams/qdBOBasicTypes.h"
#include "tests/foundation/streams/StreamTesting.h"

#include <limits>

namespace
{
using misc::qdBIBasicTypes;
using misc::qdBOBasicTypes;
using misc::qdMemoryIOStream;

void Fill(qdMemoryIOStream& stream, std::string_view bytes)
{
    stream.Write(bytes.data(), bytes.size());
    stream.SetPosition(0);
}

template <class T>
void ExpectRoundTrip(T value, std::size_t width)
{
    qdMemoryIOStream stream;
    qdBOBasicTypes(stream).Write(value);
    EXPECT_EQ(stream.GetSize(), width);
    stream.SetPosition(0);
    EXPECT_EQ(qdBIBasicTypes(stream, {}).Read<T>(), value);
}

TEST(qdBasicTypes, GiveEachValueItsWidth)
{
    ExpectRoundTrip(true, 1);
    ExpectRoundTrip('x', 1);
    // Characters take two bytes in the data, whatever the size of wchar_t on the platform.
    ExpectRoundTrip(L'\x20AC', 2);
    ExpectRoundTrip(std::int16_t{-2}, 2);
    ExpectRoundTrip(std::int32_t{-70000}, 4);
    ExpectRoundTrip(std::uint32_t{4000000000}, 4);
    ExpectRoundTrip(0.1f, 4);
    ExpectRoundTrip(0.1, 8);
    ExpectRoundTrip(std::numeric_limits<std::uint64_t>::max(), 8);
}

TEST(qdBasicTypes, NarrowInCompactMode)
{
    struct Case
    {
        std::int32_t written;
        std::string bytes;
        std::int32_t readSigned;
        std::uint32_t readUnsigned;
    };
    // Compact mode keeps the low 16 bits: 70000 is 0x11170, which leaves 0x1170 = 4464. For -2
    // they are 0xFFFE, so the type used for reading decides between -2 and 65534.
    for (const Case& c : {Case{70000, "\x70\x11", 4464, 4464}, Case{-2, "\xFE\xFF", -2, 65534}})
    {
        qdMemoryIOStream stream;
        qdBOBasicTypes(stream, true).Write(c.written);
        EXPECT_EQ(GetContent(stream), c.bytes);
        qdBIBasicTypes reader(stream, {.compact = true});
        stream.SetPosition(0);
        EXPECT_EQ(reader.Read<std::int32_t>(), c.readSigned);
        stream.SetPosition(0);
        EXPECT_EQ(reader.Read<std::uint32_t>(), c.readUnsigned);
    }
}

TEST(qdBasicTypes, RoundCompactDoublesToSixDecimals)
{
    // Four bytes can't hold these doubles exactly. 0.1 comes back as about 0.1000000015 and is
    // rounded to 0.1 again, while 123.456789 is nearest to 123.4567871 and so becomes 123.456787.
    for (const auto& [written, expected] : {std::pair(0.1, 0.1), {-0.1, -0.1}, {123.456789, 123.456787}, {0.0, 0.0}})
    {
        qdMemoryIOStream stream;
        qdBOBasicTypes(stream, true).Write(written);
        EXPECT_EQ(stream.GetSize(), 4u);
        stream.SetPosition(0);
        EXPECT_EQ(qdBIBasicTypes(stream, {.compact = true}).Read<double>(), expected);
    }
}

TEST(qdBasicTypes, StoreTextInUtf16)
{
    qdMemoryIOStream stream;
    qdBOBasicTypes(stream).Write(L"abc");
    EXPECT_EQ(GetContent(stream), std::string("\x03\0\0\0\0\0\0\0a\0b\0c\0", 14));

    // One character beyond 16 bits, a surrogate without its partner, and more than one portion.
    for (const std::wstring& text : {std::wstring(L"\U0001F529x"), std::wstring(1, wchar_t{0xD800}),
             std::wstring(4095, L'a') + L"\U0001F529" + std::wstring(9000, L'b')})
    {
        // In the last text the surrogate pair takes the units 4095 and 4096, so it lies across a
        // multiple of 4096.
        qdMemoryIOStream longer;
        qdBOBasicTypes(longer).Write(text);
        longer.SetPosition(0);
        std::wstring read;
        qdBIBasicTypes(longer, {.wideSizes = true}).Read(read);
        EXPECT_EQ(read, text);
    }
}

TEST(qdBasicTypes, ReadOlderText)
{
    struct Case
    {
        misc::qdBasicTypesFormat format;
        std::string_view bytes;
        std::wstring text;
    };
    using namespace std::string_view_literals;
    // The first two cases have the same bytes. With four-byte sizes, the upper half of the length
    // 3 is taken for text and gives two zero characters before the 'a'. Without wide characters
    // each byte is one character, so 0xE4 becomes U+00E4. Compact data have a length of two bytes.
    const Case cases[] = {
        {{.wideCharacters = true, .wideSizes = true}, "\3\0\0\0\0\0\0\0a\0b\0c\0"sv, L"abc"},
        {{.wideCharacters = true}, "\3\0\0\0\0\0\0\0a\0b\0c\0"sv, {L'\0', L'\0', L'a'}},
        {{}, "\2\0\0\0a\xE4"sv, L"a\xE4"},
        {{.compact = true, .wideCharacters = true}, "\2\0a\0b\0"sv, L"ab"},
    };
    for (const Case& c : cases)
    {
        qdMemoryIOStream stream;
        Fill(stream, c.bytes);
        std::wstring text;
        qdBIBasicTypes(stream, c.format).ReadNarrowOrWide(text);
        EXPECT_EQ(text, c.text);
    }
}

TEST(qdBasicTypes, ReportASourceThatEndsEarly)
{
    const auto expectEnd = [](std::string_view bytes, const auto& read)
    {
        qdMemoryIOStream stream;
        Fill(stream, bytes);
        qdBIBasicTypes reader(stream, {.wideSizes = true});
        try
        {
            read(reader);
            FAIL();
        }
        catch (const qdmiscException& e)
        {
            EXPECT_EQ(e.GetCode(), 2018u);
        }
    };
    expectEnd("abc", [](qdBIBasicTypes& reader) { reader.Read<std::int32_t>(); });

    // A length that no memory could hold.
    std::wstring text;
    expectEnd("\xFF\xFF\xFF\xFF\xFF\xFF\xFF\x7F"
              "a\0b",
        [&](qdBIBasicTypes& reader) { reader.Read(text); });
    expectEnd(std::string_view("\xFF\xFF\xFF\xFF\xFF\xFF\xFF\x7F"
                               "a\0b\0c",
                  13),
        [&](qdBIBasicTypes& reader) { reader.Read(text); });
    // Whole characters that arrived before the end are kept; the lone byte of 'c' is dropped.
    EXPECT_EQ(text, L"ab");
}
} // namespace
