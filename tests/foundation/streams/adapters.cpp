/*
 * Checks the classes that connect the library's binary and text streams with standard streams, C
 * files and memory. Most tests push known bytes through an adapter and compare what arrives, then
 * provoke the end of the data or a failed target. A read takes the wanted size and returns the
 * size it got, which ReadBytes turns into the length of its result.
 */
#include "foundation/streams/BufferedBinInputStream.h"
#include "foundation/streams/qdLogger.h"
#include "foundation/streams/qdOFStream.h"
#include "foundation/streams/qdSimulationCopyStream.h"
#include "foundation/streams/qdStdCOStream.h"
#include "foundation/streams/qdStdInputStream.h"
#include "foundation/streams/qdStdOutputStream.h"
#include "foundation/streams/qdStdTxtOutputStream.h"
#include "foundation/streams/qdStreamFunctions.h"
#include "tests/foundation/streams/StreamTesting.h"

#include <sstream>

namespace
{
TEST(qdStdInputStream, DeliversAFileToItsEnd)
{
    const TemporaryFolder folder;
    StoreBytes(folder.File("data"), "0123456789");
    misc::qdStdInputStream stream{misc::qdstring(folder.File("data"))};
    // A read that gets at least something is merely shortened, here from 16 to 10 bytes. Only a
    // read that starts at the end throws.
    EXPECT_EQ(ReadBytes(stream, 16), "0123456789");
    EXPECT_EQ(MessageOf([&] { ReadBytes(stream, 1); }), L"Unexpected end of input stream!");

    misc::qdStdInputStream measured{misc::qdstring(folder.File("data"))};
    EXPECT_EQ(measured.GetSize(), 10u);
    // GetSize leaves this stream at its end, so even the first read after it fails.
    EXPECT_EQ(MessageOf([&] { ReadBytes(measured, 1); }), L"Unexpected end of input stream!");
}

TEST(qdStdInputStream, RefusesWhatIsNoFile)
{
    const TemporaryFolder folder;
    for (const auto& [name, reason] : {std::pair("none", L"No such file or directory"), {"", L"Is a directory"}})
    {
        const misc::qdstring file(folder.File(name));
        EXPECT_EQ(MessageOf([&] { misc::qdStdInputStream stream{file}; }),
            L"The requested file couldn't be loaded!:\n " + file.ToWString() + L": " + reason);
    }
}

TEST(qdStdOutputStream, MakesEachByteACharacter)
{
    std::wostringstream target;
    misc::qdStdOutputStream stream(&target);
    // The length is given because the bytes start with a zero. Values from 0x80 on become the
    // characters of the same number and aren't decoded as UTF-8.
    stream.Write("\x00\x7F\x80\xFF", 4);
    EXPECT_EQ(target.str(), std::wstring(L"\x00\x7F\x80\xFF", 4));
    EXPECT_EQ(stream.GetSize(), 4u);

    target.setstate(std::ios::failbit);
    try
    {
        stream.Write("a", 1);
        FAIL();
    }
    catch (const misc::qdException& e)
    {
        EXPECT_EQ(e.GetCode(), 2149u);
        // The exception must be a plain qdException with this code, not the derived class, which a
        // handler for the base class alone wouldn't reveal.
        EXPECT_EQ(dynamic_cast<const qdmiscException*>(&e), nullptr);
    }
    EXPECT_EQ(MessageOf([] { misc::qdStdOutputStream none(nullptr); }), L"Accessing QD_NULL pointer");
}

TEST(qdStdOutputStream, KeepsTheBytesInABinaryFile)
{
    const TemporaryFolder folder;
    // Line feed and carriage return would show a translation of line ends, the bytes from 0x80 on
    // a conversion of characters.
    const std::string bytes("\x00\x0A\x0D\x7F\x80\xFF", 6);
    misc::qdOFStream file;
    file.open(folder.File("mesh"), std::ios::out | std::ios::binary);
    misc::qdStdOutputStream stream(&file);
    stream.Write(bytes.data(), bytes.size());
    // The file is still open when it is read back, so buffered bytes have to be written first.
    stream.Flush();
    EXPECT_EQ(LoadBytes(folder.File("mesh")), bytes);
}

/// Counts what is asked of it.
class CountingSource : public misc::qdBinInputStream
{
public:
    void Read(void* buffer, std::size_t& size) override
    {
        // The size is noted as requested, before it is reduced to what is left.
        requests.push_back(size);
        size = std::min(size, left);
        std::fill_n(static_cast<char*>(buffer), size, 'x');
        left -= size;
    }

    std::size_t left = 2000000;
    std::vector<std::size_t> requests;
};

TEST(BufferedBinInputStream, PassesLargeReadsOn)
{
    CountingSource source;
    // The first read goes straight to the source. The second fetches a full buffer of 1048576
    // bytes and leaves 448576, from which the third is served, leaving 348576. The source then has
    // 2000000 - 700000 - 1048576 = 251424 bytes, so the last read gets 348576 + 251424 = 600000.
    Verifier::BufferedBinInputStream stream(source, 1 << 20);
    EXPECT_EQ(ReadBytes(stream, 700000).size(), 700000u);
    EXPECT_EQ(ReadBytes(stream, 600000).size(), 600000u);
    EXPECT_EQ(ReadBytes(stream, 100000).size(), 100000u);
    EXPECT_EQ(source.requests, (std::vector<std::size_t>{700000, 1 << 20}));
    EXPECT_EQ(ReadBytes(stream, 700000).size(), 600000u);
}

TEST(qdSimulationCopyStream, ReturnsItsDataAcrossBlocks)
{
    Verifier::qdSimulationCopyStream stream(true, 16, 16);
    const std::string content = MakeContent(1000);
    std::string read;
    for (std::size_t i = 0; i < content.size(); i += 10)
    {
        // Reserves more than one block of 16 bytes from time to time, also while unread data is
        // waiting.
        if (i % 100 == 0)
            stream.Reserve(40);
        stream.Write(&content[i], 10);
        // Reads 0, 10 and 20 bytes in turn while each round writes 10, so the stream runs empty
        // every third round. The last round reads nothing and leaves 10 bytes for the read after
        // the loop.
        read += ReadBytes(stream, i % 30);
    }
    read += ReadBytes(stream, content.size());
    EXPECT_EQ(read, content);
    EXPECT_EQ(ReadBytes(stream, 1), "");
}

TEST(qdStdCOStream, WritesAndSeeksAnOpenFile)
{
    const TemporaryFolder folder;
    {
        misc::qdStdCOStream stream(std::fopen(folder.File("log").c_str(), "wb+"), true);
        stream.write("0123456789", 10);
        // Three before the end of 10 bytes is position 7. The two letters replace 7 and 8, the
        // position becomes 9, and the last byte stays.
        stream.seekp(-3, std::ios::end);
        stream.write("ab", 2);
        EXPECT_EQ(stream.tellp(), 9);
        // 7 is no seek direction, so the seek fails and returns -1.
        EXPECT_EQ(stream.rdbuf()->pubseekoff(0, static_cast<std::ios::seekdir>(7)), -1);

        char start[4] = {};
        // A C file needs a seek when it turns from writing to reading.
        stream.rdbuf()->pubseekpos(0);
        // sgetc only looks at the character, so the read that follows starts with it again.
        EXPECT_EQ(stream.rdbuf()->sgetc(), '0');
        EXPECT_EQ(stream.rdbuf()->sgetn(start, 3), 3);
        EXPECT_STREQ(start, "012");
    }
    EXPECT_EQ(LoadBytes(folder.File("log")), "0123456ab9");
}

TEST(StreamFunctions, CountAndSeekLikeFiles)
{
    std::istringstream input("0123456789abcdefghij");
    char buffer[24];
    // Counts whole elements as fread does: 24 bytes are wanted, 20 are there, which makes two
    // elements of 8.
    EXPECT_EQ(misc::StreamRead(buffer, 8, 3, input), 2u);
    // The short read set the end and fail bits, with which the next calls would fail.
    input.clear();
    // Origin 2 is the end, so the position becomes 20 - 2 = 18. The call with origin 3 returns 0
    // as well and leaves it there.
    EXPECT_EQ(misc::StreamSeekInput(input, -2, 2), 0);
    EXPECT_EQ(misc::StreamSeekInput(input, 0, 3), 0);
    EXPECT_EQ(misc::StreamTellInput(input), 18);
    EXPECT_EQ(misc::StreamGetChar(input), 'i');
    // Putting the character back restores position 18.
    EXPECT_EQ(misc::StreamUngetChar('i', input), 'i');
    EXPECT_EQ(misc::StreamTellInput(input), 18);

    std::ostringstream output;
    EXPECT_EQ(misc::StreamWrite("abcd", 2, 2, output), 2u);
    output.setstate(std::ios::badbit);
    EXPECT_EQ(misc::StreamWrite("abcd", 2, 2, output), 0u);
    EXPECT_EQ(misc::StreamFlush(output), -1);
    EXPECT_NE(misc::StreamError(output), 0);
}

TEST(qdLogger, HandsEveryTextAndLineEndToItsStream)
{
    std::wostringstream target;
    misc::qdLogger logger(misc::MakeAutoPointer<misc::qdStdTxtOutputStream>(&target));
    logger << L"x = " << misc::qdstring(L"1") << misc::qdEndOfLine();
    EXPECT_EQ(target.str(), L"x = 1\n");
    EXPECT_EQ(MessageOf([] { misc::qdLogger(nullptr) << L"x"; }), L"Accessing QD_NULL pointer");
}
} // namespace
