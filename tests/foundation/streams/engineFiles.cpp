/*
 * Checks the compressed file streams and the output file beneath them: block layout, error
 * messages, and what remains on disk when saving fails. Save writes a content in given portions
 * and Load reads it back in one call. Data go to the named file only when the stream is flushed or
 * ends normally, so several tests look at the old content and count the files in the folder in
 * between. Paths such as /dev/full and /dev/fd make the tests depend on a Unix-like system.
 */
#include "foundation/streams/qdOutputFile.h"
#include "foundation/streams/qdZlibBlock.h"
#include "foundation/streams/qdvCompressedInputFileStream.h"
#include "foundation/streams/qdvCompressedOutputFileStream.h"
#include "tests/foundation/streams/StreamTesting.h"

#include <sstream>

#include <unistd.h>

namespace
{
using Verifier::qdvCompressedInputFileStream;
using Verifier::qdvCompressedOutputFileStream;

// The largest single write that the stream accepts, 1048576 bytes.
constexpr std::size_t kBlock = 1 << 20;

/// Writes the sizes one after the other; 0 stands for a flush.
void Save(const std::string& name, const std::string& content, const std::vector<std::size_t>& sizes)
{
    qdvCompressedOutputFileStream stream(name);
    std::size_t position = 0;
    for (const std::size_t size : sizes)
    {
        // After the flush, size is still 0 and the write below adds nothing, so {5, 0, 6} becomes
        // the blocks 5 and 6. Without the flush, 5 and 6 would share one block of 11.
        if (size == 0)
            stream.Flush();
        stream.Write(&content[position], size);
        position += size;
    }
    // Flushing here rather than leaving it to the destructor lets a failure reach the caller as an
    // exception.
    stream.Flush();
}

std::string Load(const std::string& name, std::size_t size)
{
    qdvCompressedInputFileStream stream{misc::qdstring(name)};
    std::string content(size, '\0');
    stream.Read(content.data(), size);
    return content;
}

/// The uncompressed lengths of a file's blocks.
std::vector<std::uint32_t> BlockLengths(const std::string& bytes)
{
    std::vector<std::uint32_t> lengths;
    // The blocks start behind the four bytes "ZLIB". Each has two 32-bit numbers, the compressed
    // and the uncompressed length, and then the compressed data, so the next one is 8 + block[0]
    // bytes further on. Expects complete blocks.
    for (std::size_t position = 4; position < bytes.size();)
    {
        std::uint32_t block[2];
        bytes.copy(reinterpret_cast<char*>(block), sizeof block, position);
        lengths.push_back(block[1]);
        position += sizeof block + block[0];
    }
    return lengths;
}

TEST(qdvCompressedFileStreams, KeepEachWriteInOneBlockAndReadAcrossThem)
{
    const TemporaryFolder folder;
    struct Case
    {
        std::vector<std::size_t> sizes;
        std::vector<std::uint32_t> blocks;
    };
    // A write isn't split: 700000 + 400000 = 1100000 is more than a block holds, so the second
    // write opens a new one. The last case fills a block to its limit.
    for (const Case& c : {Case{{700000, 400000}, {700000, 400000}}, Case{{5, 0, 6}, {5, 6}}, Case{{5, 6}, {11}},
             Case{{kBlock}, {kBlock}}})
    {
        const std::string content = MakeContent(std::accumulate(c.sizes.begin(), c.sizes.end(), std::size_t{0}));
        Save(folder.File("state"), content, c.sizes);
        EXPECT_EQ(BlockLengths(LoadBytes(folder.File("state"))), c.blocks);
        EXPECT_EQ(Load(folder.File("state"), content.size()), content);
    }
    qdvCompressedOutputFileStream stream(folder.File("state"));
    EXPECT_EQ(MessageOf([&] { stream.Write(std::string(kBlock + 1, ' ').data(), kBlock + 1); }),
        L"Verifier::qdvBinOutputZLIB::Write does not support writing more than 1mb");
}

TEST(qdvCompressedFileStreams, NameWhatIsWrongWithAFile)
{
    const TemporaryFolder folder;
    Save(folder.File("empty"), "", {});
    EXPECT_EQ(LoadBytes(folder.File("empty")), "ZLIB");
    EXPECT_EQ(MessageOf([&] { Load(folder.File("empty"), 1); }), L"Empty stream");

    Save(folder.File("short"), "abc", {3});
    EXPECT_EQ(MessageOf([&] { Load(folder.File("short"), 4); }), L"Not enough data in stream left");

    StoreBytes(folder.File("other"), "BZIP2");
    EXPECT_EQ(MessageOf([&] { Load(folder.File("other"), 1); }), L"Wrong archive.");

    EXPECT_EQ(MessageOf([&] { Load(folder.File("none"), 1); }), L"File open failed.\n:\n No such file or directory");
    const std::wstring lost = misc::qdstring(folder.File("none/state")).ToWString();
    EXPECT_EQ(MessageOf([&] { Save(folder.File("none/state"), "", {}); }),
        L"File open failed.\nFile: '" + lost + L"' doesn't exist:\n No such file or directory");
    // A name of 300 characters is beyond the 255 that common file systems allow, which gives a
    // different message from a missing folder.
    const std::string longName = folder.File(std::string(300, 'x'));
    EXPECT_EQ(MessageOf([&] { Save(longName, "", {}); }),
        L"File open failed.\nFile: '" + misc::qdstring(longName).ToWString() +
            L"'\nFile path exceeds the maximum path length allowed by OS:\n File name too long");
}

TEST(qdvCompressedFileStreams, NeverDeliverDamagedData)
{
    const TemporaryFolder folder;
    const std::string name = folder.File("state");
    const std::string content = MakeContent(300);
    // Makes two blocks, so that the damage also reaches the header of a later block.
    Save(name, content, {200, 0, 100});
    ForEachDamage(LoadBytes(name), 4000,
        [&](const std::string& damaged)
        {
            std::string loaded(content.size(), '\0');
            std::size_t size = loaded.size();
            const auto load = [&]
            {
                const auto file = misc::MakeAutoPointer<std::istringstream>(damaged);
                qdvCompressedInputFileStream(misc::qdAutoPointer<std::istream>(file)).Read(loaded.data(), size);
            };
            EXPECT_TRUE(!MessageOf(load).empty() || loaded == content);
        });
}

TEST(qdOutputFile, LeavesTheOldFileWhenTheNewOneFails)
{
    const TemporaryFolder folder;
    const std::string name = folder.File("state");
    const std::string old = MakeContent(1000);
    Save(name, old, {1000});
    {
        // Lasts only until the end of this block, so that the later saves can succeed.
        const FileSizeLimit limit(50000);
        const std::string larger = MakeContent(kBlock);
        EXPECT_EQ(
            MessageOf([&] { Save(name, larger, {kBlock}); }), L"Unexpected end of output stream!:\n File too large");
    }
    EXPECT_EQ(Load(name, old.size()), old);

    // The exception destroys the stream while it still holds data. Unlike the normal end further
    // below, this must not replace the old file, and no temporary file may stay behind.
    EXPECT_THROW(
        {
            qdvCompressedOutputFileStream stream(name);
            stream.Write("new", 3);
            throw std::runtime_error("the state can't be saved");
        },
        std::runtime_error);
    EXPECT_EQ(Load(name, old.size()), old);
    EXPECT_EQ(folder.CountFiles(), 1);

    {
        qdvCompressedOutputFileStream stream(name); // finished without a flush
        stream.Write("new", 3);
    }
    EXPECT_EQ(Load(name, 3), "new");
    EXPECT_EQ(folder.CountFiles(), 1);
}

TEST(qdOutputFile, KeepsLinksAndPermissions)
{
    namespace fs = std::filesystem;
    const TemporaryFolder folder;
    StoreBytes(folder.File("state"), "old");
    fs::permissions(folder.File("state"), fs::perms::owner_read | fs::perms::owner_write);
    // The target is relative to the link's own folder. Replacing the file must change the target
    // and leave the link a link.
    fs::create_symlink("state", folder.File("link"));
    misc::qdOutputFile file(folder.File("link"));
    file.Write("new", 3);
    EXPECT_EQ(LoadBytes(folder.File("state")), "old");
    file.Flush();
    EXPECT_EQ(LoadBytes(folder.File("state")), "new");
    EXPECT_TRUE(fs::is_symlink(folder.File("link")));
    EXPECT_EQ(fs::status(folder.File("state")).permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

/// As on many shares. Only a user without special rights sees that a folder takes no new files.
TEST(qdOutputFile, WritesOverAFileWhoseFolderTakesNoOthers)
{
    namespace fs = std::filesystem;
    const TemporaryFolder folder;
    const std::string name = folder.File("state");
    StoreBytes(name, std::string(1000, 'x'));
    fs::permissions(name, fs::perms(0666));
    fs::permissions(folder.File(""), fs::perms(0555));
    constexpr uid_t kNobody = 65534;
    const uid_t user = geteuid();
    // Permission bits don't stop root, so root has to become an ordinary user for the save; any
    // other user stays as is.
    ASSERT_TRUE(user != 0 || seteuid(kNobody) == 0);
    const std::wstring problem = MessageOf([&] { Save(name, "new", {3}); });
    // The message is only stored above and checked later, because the user and the folder's
    // permissions have to be restored first, even if the save failed.
    ASSERT_EQ(seteuid(user), 0);
    fs::permissions(folder.File(""), fs::perms(0755));
    EXPECT_EQ(problem, L"");
    EXPECT_EQ(Load(name, 3), "new");
    EXPECT_EQ(folder.CountFiles(), 1);
}

TEST(qdvCompressedInputFileStream, TakesLittleMemoryForASmallFile)
{
    const TemporaryFolder folder;
    const std::string name = folder.File("huge");
    // 100 MiB of zeros shrink to a small file, yet the single block would unpack to a hundred
    // times what a written block can hold. Asking for one byte of it must already fail.
    StoreBytes(name, "ZLIB" + misc::MakeZlibBlock(std::string(100 << 20, '\0')));
    EXPECT_EQ(MessageOf([&] { Load(name, 1); }),
        (L"Failed to decompress data:\n File: '" + misc::qdstring(name) + L"'").ToWString());
}

TEST(qdOutputFile, ReportsAFullDiskAndAClosedPipe)
{
    EXPECT_EQ(MessageOf([] { Save("/dev/full", "abc", {3}); }),
        L"Unexpected end of output stream!:\n No space left on device");

    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    // Opened while the reading end still exists, since opening a pipe for writing waits for a
    // reader. The three bytes stay in the buffer, so the broken pipe shows only on Flush.
    qdvCompressedOutputFileStream stream("/dev/fd/" + std::to_string(ends[1]));
    close(ends[0]);
    stream.Write("abc", 3);
    EXPECT_EQ(MessageOf([&] { stream.Flush(); }), L"Unexpected end of output stream!:\n Broken pipe");
    close(ends[1]);
}
} // namespace
