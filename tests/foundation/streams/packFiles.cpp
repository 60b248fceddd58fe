/*
 * Checks the pack file streams with both compression methods: exact bytes, the two ways of ending,
 * damaged files and failing devices. Save compresses a content behind an optional prefix, and the
 * tests read the file back through the input stream. The methods differ in what they know and how
 * they end: BZip2 data tell their size and allow a short last read, while Zlib data report size 0
 * and refuse to read past the end.
 */
#include "foundation/streams/qdCompressedInputFileStream.h"
#include "foundation/streams/qdCompressedOutputFileStream.h"
#include "tests/foundation/streams/StreamTesting.h"

#include <unistd.h>

namespace
{
using pack::qdCompressedInputFileStream;
using pack::qdCompressedOutputFileStream;
using pack::qdPackMethod;

void Save(const std::string& name, const std::string& content, qdPackMethod method, const std::string& prefix = "")
{
    std::FILE* const file = std::fopen(name.c_str(), "wb+");
    std::fputs(prefix.c_str(), file);
    qdCompressedOutputFileStream stream(file, method, true);
    stream.Write(content.data(), content.size());
    // Closed explicitly because errors of the last write come out here, as the tests with
    // /dev/full need.
    stream.Close();
}

TEST(qdCompressedFileStreams, RestoreWhatWasWrittenWithEitherMethod)
{
    const TemporaryFolder folder;
    const std::string name = folder.File("log");
    const std::string content = MakeContent(1200000);
    struct Case
    {
        qdPackMethod method;
        std::string prefix;
        std::size_t size;
    };
    // The reader must accept BZip2 data with and without the mark "BZIP2" in front, and find the
    // size in both.
    for (const Case& c : {Case{qdPackMethod::Zlib, "", 0}, Case{qdPackMethod::BZip2, "", content.size()},
             Case{qdPackMethod::BZip2, "BZIP2", content.size()}})
    {
        Save(name, content, c.method, c.prefix);
        EXPECT_LT(std::filesystem::file_size(name), content.size());
        qdCompressedInputFileStream stream{misc::qdstring(name)};
        EXPECT_EQ(stream.GetSize(), c.size);
        // Read in a statement of its own, because the operands of + may be evaluated in either
        // order.
        const std::string start = ReadBytes(stream, 500000);
        EXPECT_EQ(start + ReadBytes(stream, 700000), content);
    }
}

TEST(qdCompressedFileStreams, KeepTheirFormat)
{
    using namespace std::string_literals;
    const TemporaryFolder folder;
    const std::string name = folder.File("log");
    Save(name, "", qdPackMethod::Zlib);
    // Even without content there is one block: compressed length 8, uncompressed length 0, and an
    // empty zlib stream that ends in its Adler-32 checksum of 1.
    EXPECT_EQ(LoadBytes(name), "ZLIB\x08\0\0\0\0\0\0\0\x78\x01\x03\0\0\0\0\x01"s);
    Save(name, "abc", qdPackMethod::BZip2, "BZIP2");
    // The mark appears once, followed by the size 3 in eight bytes and the start of the bzip2
    // data.
    EXPECT_EQ(LoadBytes(name).substr(0, 17), "BZIP2\3\0\0\0\0\0\0\0BZh9"s);
}

TEST(qdCompressedFileStreams, EndTheirDataEachInItsWay)
{
    const TemporaryFolder folder;
    const std::string name = folder.File("log");
    Save(name, "abc", qdPackMethod::BZip2);
    {
        qdCompressedInputFileStream stream{misc::qdstring(name)};
        EXPECT_EQ(ReadBytes(stream, 5), "abc");
        EXPECT_EQ(MessageOf([&] { ReadBytes(stream, 1); }), L"Sequence error!");
    }
    std::filesystem::resize_file(name, std::filesystem::file_size(name) - 1);
    {
        qdCompressedInputFileStream stream{misc::qdstring(name)};
        EXPECT_EQ(MessageOf([&] { ReadBytes(stream, 5); }), L"Unexpected EOF!");
    }
    Save(name, "abc", qdPackMethod::Zlib);
    qdCompressedInputFileStream stream{misc::qdstring(name)};
    EXPECT_EQ(
        MessageOf([&] { ReadBytes(stream, 4); }), L"misc::qdSimpleInputStream::Read: Not enough data in stream left");
    // The refused read of four bytes has consumed nothing, so all three are still there.
    EXPECT_EQ(ReadBytes(stream, 3), "abc");
}

TEST(qdCompressedFileStreams, ReportDamagedDataByTheirEnd)
{
    const TemporaryFolder folder;
    const std::string name = folder.File("log");
    const std::string content = MakeContent(100);
    // BZip2 is asked for far more than the 100 bytes, so that reading runs into the end of the
    // data and its checks. Zlib gets the exact size, because reading past its end throws even for
    // an undamaged file and would prove nothing.
    for (const auto& [method, size] :
        {std::pair(qdPackMethod::BZip2, std::size_t{100000}), {qdPackMethod::Zlib, content.size()}})
    {
        Save(name, content, method);
        // The undamaged bytes are loaded once, before the callback starts to overwrite the same
        // file.
        ForEachDamage(LoadBytes(name), 4000,
            [&](const std::string& damaged)
            {
                StoreBytes(name, damaged);
                std::string loaded;
                const auto load = [&, size = size]
                {
                    qdCompressedInputFileStream stream{misc::qdstring(name)};
                    loaded = ReadBytes(stream, size);
                };
                EXPECT_TRUE(!MessageOf(load).empty() || loaded == content);
            });
    }
}

TEST(qdCompressedFileStreams, ReportWhatTheyCannotOpen)
{
    const TemporaryFolder folder;
    const std::wstring place = L"pack::qdCompressedInputFileStream::qdCompressedInputFileStream: File open failed.\n";
    const std::wstring name = misc::qdstring(folder.File(std::string(300, 'x'))).ToWString();
    EXPECT_EQ(MessageOf([&] { qdCompressedInputFileStream stream{misc::qdstring(name)}; }),
        place + L"File: '" + name + L"' doesn't exist\nFile: '" + name +
            L"'\nFile path exceeds the maximum path length allowed by OS:\n File name too long");

    // Two bytes are too few for either mark.
    StoreBytes(folder.File("log"), "ab");
    EXPECT_EQ(MessageOf([&] { qdCompressedInputFileStream stream{misc::qdstring(folder.File("log"))}; }),
        L"pack::qdCompressedFile::Open: Couldn't read from the given handle!");
    EXPECT_EQ(MessageOf([&] { Save(folder.File("log"), "", qdPackMethod{3}); }),
        L"pack::qdCompressedOutputFileStream::Open: pack::qdCompressedOutputFileStream::Open Unknown pack method. "
        L"Please revisit code.");
}

TEST(qdCompressedFileStreams, ReportAFullDiskAndAClosedPipe)
{
    EXPECT_EQ(MessageOf([] { Save("/dev/full", "abc", qdPackMethod::Zlib); }),
        L"Unexpected end of output stream!:\n No space left on device");
    EXPECT_EQ(MessageOf([] { Save("/dev/full", "abc", qdPackMethod::BZip2); }),
        L"pack::qdCompressedFile::Close: Unknown exception:\n IO error!:\n  No space left on device");

    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    close(ends[0]);
    qdCompressedOutputFileStream stream(fdopen(ends[1], "wb"), qdPackMethod::Zlib, true);
    // Nothing was written, but closing still puts out the mark and an empty block, which is enough
    // to meet the broken pipe.
    EXPECT_EQ(MessageOf([&] { stream.Close(); }), L"Unexpected end of output stream!:\n Broken pipe");
}
} // namespace
