/*
 * Stores settings in files below a temporary XDG_CONFIG_HOME and reads them back. Company, product
 * and section make up the place, and each value is a file there. Reading with a default returns it
 * when the value is missing or doesn't fit, while reading without one throws a message with the
 * system's error. The last tests add what is built on top: the number of threads, a storage of the
 * host and the takeover of old settings.
 */
#include "foundation/parameters/OpenParamStorage.h"
#include "foundation/parameters/qdRegistryMigration.h"
#include "foundation/parameters/qdWinRegParamStorage.h"
#include "foundation/qdOpenMPParams.h"
#include "platform/qdProcessors.h"
#include "tests/foundation/streams/StreamTesting.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace
{
using misc::qdParamStorageException;
using misc::qdParamStorageFailure;
using misc::qdstring;
using misc::qdWinRegParamStorage;
using namespace std::string_literals;

/// Gives each test a user without any settings.
class qdParamStorageTest : public testing::Test
{
protected:
    qdParamStorageTest()
    {
        // Must be set before a test opens a storage. The folder exists by now, as members are made
        // before this body runs.
        setenv("XDG_CONFIG_HOME", m_settings.File("").c_str(), true);
        unsetenv("QD_KEEP_OLD_QD_REGISTRY");
    }
    // The variable goes before the folder does, since members are destroyed after this body.
    ~qdParamStorageTest() override { unsetenv("XDG_CONFIG_HOME"); }

    TemporaryFolder m_settings;
};

TEST_F(qdParamStorageTest, KeepsValuesByTheirWidth)
{
    qdWinRegParamStorage storage(L"QD", L"pelvarn", L"Test");
    storage.Write(L"number", -2);
    storage.Write(L"flag", true);
    storage.Write(L"half", 0.5);

    qdWinRegParamStorage other(L"QD", L"pelvarn", L"Test");
    // The width has to match but not the sign: the four bytes of -2 read as unsigned give
    // 0xFFFFFFFE.
    EXPECT_EQ(other.Read<std::uint32_t>(L"number"), 0xFFFFFFFE);
    EXPECT_TRUE(other.Read<bool>(L"flag"));
    EXPECT_EQ(other.Read(L"half", 0.0), 0.5);
    // A double has eight bytes and a float four, so the default is taken.
    EXPECT_EQ(other.Read(L"half", 1.0f), 1.0f);
    EXPECT_EQ(other.Read(L"missing", 7), 7);
    EXPECT_EQ(MessageOf([&] { other.Read<double>(L"number"); }),
        L"Couldn't read parameter value: (Parameter type/length mismatch:number [Success].)");
    EXPECT_EQ(MessageOf([&] { other.Read<int>(L"missing"); }),
        L"Couldn't read parameter value: (Couldn't read registry value:missing [No such file or directory].)");
}

TEST_F(qdParamStorageTest, KeepsTextAndBytes)
{
    qdWinRegParamStorage storage(L"QD", L"pelvarn", L"Test");
    for (const wchar_t* const text : {L"", L"\u010D\U0001F600"})
    {
        storage.WriteString(L"text", text);
        EXPECT_EQ(storage.ReadString(L"text"), text);
    }
    // The length of a text is kept in a value of its own. One that doesn't fit the text makes it
    // unreadable.
    storage.Write(L"textwrps_string_length", 0xFFFFFFFFu);
    EXPECT_EQ(storage.ReadString(L"text", L"default"), L"default");
    EXPECT_EQ(MessageOf([&] { storage.ReadString(L"text"); }),
        L"Couldn't read parameter value: (Couldn't read string parameter:text [Success].)");

    storage.WriteBinary(L"bytes", {}); // no text, for which its length is missing
    EXPECT_EQ(storage.ReadString(L"bytes", L"default"), L"default");

    // Zeros must not end the value as they would end a text.
    const std::vector<std::byte> bytes(3, std::byte{0});
    storage.WriteBinary(L"bytes", bytes);
    EXPECT_EQ(storage.ReadBinary(L"bytes"), bytes);
}

TEST_F(qdParamStorageTest, ListsAndDeletesAnyName)
{
    // Names that could be taken for an escape, a parent folder, the ending of a value's file or a
    // path, in the order in which they are listed.
    const std::vector<qdstring> names = {L"", L"%2E", L"..", L"a.value", L"a/b\\c"};
    qdWinRegParamStorage storage(L"QD", L"pelvarn", L"Test");
    for (const qdstring& name : names)
    {
        storage.Write(name, 1);
        // An empty section would mean the product itself.
        if (!name.empty())
            qdWinRegParamStorage(L"QD", L"pelvarn", name).Write(L"x", 1);
    }
    EXPECT_EQ(storage.GetParameterNames(), names);
    EXPECT_TRUE(storage.GetSectionNames().empty());
    for (const qdstring& name : names)
        storage.DeleteParameter(name);
    EXPECT_TRUE(storage.GetParameterNames().empty());

    storage.SetSection(L"");
    // Only the backslash separates levels, so the last name is listed as "a/b", with "c" below it.
    EXPECT_EQ(storage.GetSectionNames(), (std::vector<qdstring>{L"%2E", L"..", L"Test", L"a.value", L"a/b"}));
    // Must remove the section of this name and not the folder above.
    storage.DeleteSection(L"..");
    EXPECT_EQ(storage.GetSectionNames().size(), 4u);

    // Now the storage stands at the company, where pelvarn still holds sections.
    storage.SetProduct(L"");
    const wchar_t* const prefix = L"Couldn't delete parameter/section from the parameter storage: (";
    EXPECT_EQ(MessageOf([&] { storage.DeleteSection(L"pelvarn"); }), prefix + L"Directory not empty)"s);
    // None of these may be cut down to nothing and so hit the folder itself.
    for (const std::wstring& name : {L""s, L"\0a"s, L"\\"s})
        EXPECT_EQ(MessageOf([&] { storage.DeleteSection(name); }), prefix + L"No such file or directory)"s);
    EXPECT_EQ(MessageOf([&] { storage.DeleteParameter(L"x"); }), prefix + L"No such file or directory)"s);
}

TEST_F(qdParamStorageTest, ListsSectionsBelowOthers)
{
    qdWinRegParamStorage(L"QD", L"pelvarn", L"View\\Colours\\Dark").Write(L"Sky", '\7');
    EXPECT_EQ(LoadBytes(m_settings.File("QD/pelvarn/View%5CColours%5CDark/Sky.value")), "\7"); // all versions find it

    qdWinRegParamStorage storage(L"QD", L"pelvarn", L"");
    // Only the first level is listed, here View out of View, Colours and Dark.
    EXPECT_EQ(storage.GetSectionNames(), std::vector<qdstring>{L"View"});
    EXPECT_THROW(storage.DeleteSection(L"View"), qdParamStorageException);
    storage.SetSection(L"View");
    EXPECT_EQ(storage.GetSectionNames(), std::vector<qdstring>{L"Colours"});
    EXPECT_TRUE(storage.GetParameterNames().empty());
    EXPECT_THROW(storage.DeleteSection(L"Colours"), qdParamStorageException);
    storage.SetSection(L"View\\Colours");
    EXPECT_EQ(storage.GetSectionNames(), std::vector<qdstring>{L"Dark"});

    // Goes from the bottom up, as a section with others below it can't be deleted.
    storage.DeleteSection(L"Dark");
    storage.SetSection(L"View");
    storage.DeleteSection(L"Colours");
    EXPECT_TRUE(storage.GetSectionNames().empty());
}

TEST_F(qdParamStorageTest, TellsWhyItCannotOpen)
{
    StoreBytes(m_settings.File("QD"), "in the way");
    EXPECT_EQ(MessageOf([] { qdWinRegParamStorage(L"QD", L"pelvarn", L"Test"); }),
        L"Couldn't open parameter storage: (Couldn't open registry for the key: "
        L"HKEY_CURRENT_USER\\Software\\QD\\pelvarn\\Test [Not a directory].)");
}

TEST_F(qdParamStorageTest, TellsWhenTheDiskFails)
{
    qdWinRegParamStorage storage(L"QD", L"pelvarn", L"Test");
    // Can be opened like a file, but reading at its start fails, as nothing is mapped there.
    std::filesystem::create_symlink("/proc/self/mem", m_settings.File("QD/pelvarn/Test/number.value"));
    EXPECT_EQ(MessageOf([&] { storage.Read<int>(L"number"); }),
        L"Couldn't read parameter value: (Couldn't read registry value:number [Input/output error].)");
    // With a default even a failing disk isn't reported.
    EXPECT_EQ(storage.Read(L"number", 7), 7);
}

TEST_F(qdParamStorageTest, GivesTheNumberOfThreads)
{
    const int processors = platform::GetProcessorCounts().logical;
    const auto storage = misc::OpenParamStorage(L"QD", L"pelvarn", L"OpenmpParams");
    EXPECT_EQ(qdOpenMPParams::ReadThreadCount(*storage), processors);
    // ReadThreadCount has stored the defaults, else reading without one would throw here.
    EXPECT_EQ(storage->Read<int>(L"ThreadCount"), processors);
    EXPECT_EQ(storage->Read<int>(L"DebugThreadCount"), 1);

    // Zero, a negative number and far too many all give the number of processors.
    for (const auto& [stored, expected] : {std::pair{3, 3}, {0, processors}, {-1, processors}, {100000, processors}})
    {
        storage->Write(L"ThreadCount", stored);
        EXPECT_EQ(qdOpenMPParams::ReadThreadCount(*storage), expected);
    }
    EXPECT_GE(qdOpenMPParams::GetThreadCount(), 1);
}

TEST_F(qdParamStorageTest, PrefersTheHostsStorage)
{
    const auto custom = misc::MakeAutoPointer<qdWinRegParamStorage>(L"Host", L"a", L"b");
    misc::SetCustomParamStorage(custom);
    EXPECT_EQ(misc::OpenParamStorage(L"QD", L"a", L"b")->GetCompany(), L"Host");
    // The host's storage outlasts the objects of this test, so it must be taken away or later
    // tests would get it.
    misc::SetCustomParamStorage({});
    EXPECT_EQ(misc::OpenParamStorage(L"QD", L"a", L"b")->GetCompany(), L"QD");
}

TEST_F(qdParamStorageTest, TakesOverWhatEarlierVersionsKept)
{
    qdWinRegParamStorage old(L"Quandor", L"pelvarn", L"Test");
    old.Write(L"both", 1);
    old.Write(L"old", 1);
    qdWinRegParamStorage current(L"QD", L"pelvarn", L"Test");
    // Both places have this value, and the current one must win.
    current.Write(L"both", 2);

    // While the variable is set, nothing is taken over.
    setenv("QD_KEEP_OLD_QD_REGISTRY", "", true);
    misc::MigrateOldRegistryRoots();
    EXPECT_EQ(current.Read(L"old", 0), 0);

    unsetenv("QD_KEEP_OLD_QD_REGISTRY");
    misc::MigrateOldRegistryRoots();
    EXPECT_EQ(current.Read(L"old", 0), 1);
    EXPECT_EQ(current.Read(L"both", 0), 2);
}
} // namespace
