/*
 * Checks the functions for folders and files against a temporary folder on the real file system.
 * The test that needs TMPDIR changes it for the whole process and sets it afterwards. Several
 * threads create files in the same folder at once to show that no name is given twice.
 */
#include "foundation/files/qdPaths.h"

#include "foundation/ParallelFor.h"
#include "foundation/files/qdFileFunctions.h"
#include "tests/foundation/streams/StreamTesting.h"

#include <gtest/gtest.h>

#include <mutex>
#include <set>

namespace
{
using misc::qdstring;

TEST(NormalizeFolder, EndsWithASeparatorAndKeepsItsLetters)
{
    for (const auto& [path, expected] : {std::pair{L"C:\\Temp", L"C:/Temp/"}, {L"/Tmp/", L"/Tmp/"}, {L"", L""}})
    {
        std::wstring folder = path;
        misc::NormalizeFolder(folder);
        EXPECT_EQ(folder, expected);
    }
}

TEST(GetTempFolder, IsWhereTheUserWantsIt)
{
    const TemporaryFolder folder;
    const char* const old = std::getenv("TMPDIR");
    // Copied, because setenv may make the text behind the pointer invalid.
    const std::string previous = old ? old : "/tmp";
    setenv("TMPDIR", folder.File("").c_str(), true);
    EXPECT_EQ(misc::GetTempFolder(), qdstring(folder.File("")));
    setenv("TMPDIR", folder.File("missing").c_str(), true);
    EXPECT_EQ(MessageOf([] { misc::GetTempFolder(); }), L"Cannot get temp folder");
    setenv("TMPDIR", previous.c_str(), true);
}

TEST(CreateUniqueFile, TakesANameOfItsOwnOnEveryThread)
{
    const TemporaryFolder folder;
    std::set<qdstring> names;
    std::mutex mutex;
    misc::RunTogether(4,
        [&](std::int32_t)
        {
            for (int i = 0; i < 50; ++i)
            {
                // Asks by turns for "tmp" and ".tmp", which must both give a single dot.
                const qdstring name = misc::CreateUniqueFile(folder.File(""), i % 2 ? L"tmp" : L".tmp", L"Cache");
                // Locked only after the file was made, so that the threads do compete for names.
                const std::lock_guard lock(mutex);
                names.insert(name);
            }
        });
    // 4 threads with 50 files each.
    EXPECT_EQ(names.size(), 200u);
    EXPECT_EQ(folder.CountFiles(), 200);
    for (const qdstring& name : names)
    {
        EXPECT_TRUE(name.ToUtf8().starts_with(folder.File("Cache")));
        EXPECT_TRUE(name.ToUtf8().ends_with(".tmp") && !name.ToUtf8().ends_with("..tmp"));
        EXPECT_EQ(misc::GetFileSize(name), 0);
    }
    EXPECT_THROW(misc::CreateUniqueFile(folder.File("missing"), L"", L""), misc::qdException);
}

TEST(FileFunctions, TellFilesFromFolders)
{
    const TemporaryFolder folder;
    const qdstring file = folder.File("ä");
    EXPECT_FALSE(misc::FileExists(file));
    EXPECT_EQ(misc::GetFileSize(file), -1);
    EXPECT_FALSE(misc::OpenFile(file, "rb"));
    EXPECT_FALSE(misc::IsDirectory(L""));

    *misc::OpenFileStream(file, std::ios::out) << "four";
    // In 32 bits this size would become -1, which is the answer for a missing file.
    std::filesystem::resize_file(folder.File("ä"), 0xFFFFFFFF);
    EXPECT_TRUE(misc::FileExists(file));
    EXPECT_EQ(misc::GetFileSize(file), 0xFFFFFFFF);

    EXPECT_TRUE(misc::IsDirectory(folder.File("")));
    EXPECT_FALSE(misc::FileExists(folder.File("")));
    EXPECT_TRUE(misc::DeleteFile(file));
    EXPECT_FALSE(misc::DeleteFile(file));
    // A folder isn't deleted as if it were a file, even when nothing is left in it.
    EXPECT_FALSE(misc::DeleteFile(folder.File("")));
    EXPECT_TRUE(misc::IsDirectory(folder.File("")));
}
} // namespace
