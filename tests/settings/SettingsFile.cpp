/*
 * Runs settings files through parsing, reporting and watching. The fixture owns a registry with
 * three settings and a SettingsFile whose callback counts how often a file was applied. A test
 * writes a file, parses it, and compares the values, the count or the captured debug output. A
 * watched file is applied again without a further call, so the tests that change one poll for the
 * result.
 */
#include "settings/SettingsFile.h"

#include "platform/qdDebugOutput.h"
#include "platform/qdMessageBox.h"
#include "platform/qdTextEncoding.h"
#include "settings/RegisteredSetting.h"
#include "settings/SettingListings.h"

#include "tests/foundation/streams/StreamTesting.h"

#include <atomic>
#include <chrono>
#include <thread>

namespace
{
using namespace qdDebugSettings::detail;

/// Collects what is reported while it lives.
class Reports
{
public:
    Reports()
    {
        // The sink holds this object's address, so the object must stay in place until the
        // destructor puts the previous sink back.
        m_previous = platform::SetDebugOutputSink([this](std::wstring_view text) { Append(text); });
    }
    ~Reports() { platform::SetDebugOutputSink(m_previous); }

    /// What has been reported since the last call, without the name of the module.
    std::string Take()
    {
        const std::lock_guard lock(m_mutex);
        return std::exchange(m_text, {});
    }

private:
    void Append(std::wstring_view text)
    {
        // A watched file is applied in the background, so reports can arrive while the test thread
        // takes the text.
        const std::lock_guard lock(m_mutex);
        const std::string line = platform::NarrowFromWide(text);
        m_text += line.starts_with("settings_tests: ") ? line.substr(16) : line;
    }

    std::mutex m_mutex;
    std::string m_text;
    platform::DebugOutputSink m_previous;
};

/// Three settings and the file that sets them.
class SettingsFileTest : public testing::Test
{
protected:
    void Load(const std::string& content)
    {
        StoreBytes(path, content);
        file.ParseIniFile(path);
    }

    static bool WaitFor(const std::function<bool()>& condition)
    {
        // 1000 rounds of 10 ms give a change about ten seconds to arrive; a fulfilled condition
        // ends the wait at once.
        for (int i = 0; i < 1000; ++i)
        {
            if (condition())
                return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        return false;
    }

    TemporaryFolder folder;
    std::string path = folder.File("Settings.ini");
    Reports reports;

    Registry registry;
    RegisteredSetting<int> heal{"Heal", 1, "How to heal", registry};
    RegisteredSetting<bool> logDurations{"LogDurations", false, "", registry};
    RegisteredSetting<misc::qdstring> supportLog{"SupportLog", "", "", registry};
    std::atomic<int> changes = 0;
    std::function<void()> atFirstChange;
    // Declared last, hence destroyed first, while the registry, the settings and the members that
    // the callback uses still exist.
    SettingsFile file{registry, [this]
        {
            ++changes;
            // The action is taken out before it runs, so a parse that it sets off finds none and
            // does not repeat it.
            if (const auto action = std::exchange(atFirstChange, {}))
                action();
        }};
};

TEST_F(SettingsFileTest, SetsWhatTheFileNamesAndResetsTheRest)
{
    // The section line and the lines starting with # or ; are skipped, and names match in any
    // case. The first = ends the name; within the value a ; stays, but # cuts off the rest.
    Load("# a comment\n[Section]\n; another one\n  LOGDURATIONS = 1  \nSupportLog=/tmp/a=b;c#d\n");
    EXPECT_TRUE(logDurations.GetValue());
    EXPECT_EQ(supportLog.GetValue(), L"/tmp/a=b;c");
    // Two settings changed, but the callback comes once for the file.
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(
        reports.Take(), "Parsing " + path +
                            "\n\nAll changed settings:\n  LogDurations=true         \n  SupportLog=/tmp/a=b;c     \n\n"
                            "Successfully parsed!\n");

    // The next file names neither of these two, so heal falls back to 1 and supportLog to its new
    // default.
    heal.SetValue("5");
    supportLog.SetDefaultValue("host");
    Load("logdurations=0");
    EXPECT_FALSE(logDurations.GetValue());
    EXPECT_EQ(heal.GetValue(), 1);
    EXPECT_EQ(supportLog.GetValue(), L"host");

    // A missing file resets the settings like an empty one and the callback still comes, but
    // nothing is reported.
    std::filesystem::remove(path);
    reports.Take();
    file.ParseIniFile(path);
    EXPECT_FALSE(logDurations.IsChanged());
    EXPECT_EQ(changes, 3);
    EXPECT_EQ(reports.Take(), "");
}

TEST_F(SettingsFileTest, ReadsWhatEditorsSave)
{
    const std::string text = "SupportLog=/home/m\xC3\xBCller";
    std::string utf16 = "\xFF\xFE";
    for (const char16_t unit : platform::Utf16FromWide(platform::WideFromNarrow(text + "\r\nHeal=2\r\n")))
        utf16 += {static_cast<char>(unit & 0xFF), static_cast<char>(unit >> 8)};

    for (const std::string& content : {text, utf16})
    {
        // The empty file resets the settings, so the second pass cannot succeed with the value of
        // the first.
        Load("");
        Load(content);
        EXPECT_EQ(supportLog.GetValue(), L"/home/m\u00FCller");
    }
    // Just the UTF-16 text sets Heal, and its line ends with CR LF, which must not spoil the
    // number.
    EXPECT_EQ(heal.GetValue(), 2);
}

TEST_F(SettingsFileTest, ReportsWhatItCannotUse)
{
    Load("Heal=7");
    const std::string syntax = "Could not parse " + path + ": <unspecified file>";
    const struct
    {
        const char* content;
        std::string report;
    } cases[] = {
        {"Heal=2\nheal=3", syntax + "(2): duplicate key name"},
        {"Heal=2\nLogDurations", syntax + "(2): '=' character not found in line"},
        {"=2", syntax + "(1): key expected"},
        {"LogDurations=yes",
            "Could not parse " + path +
                ": qdDebugSettings::detail::StoreSettings: Error parsing \"yes\" for property LogDurations: "
                "qdDebugSettings::detail::RegisteredSetting<bool>::ConvertFromString: "
                "Could not convert from string"},
    };
    for (const auto& [content, report] : cases)
    {
        reports.Take();
        Load(content);
        EXPECT_EQ(reports.Take(), "Parsing " + path + "\n" + report + "\n");
    }
    // The count is still that of Heal=7: a file that cannot be used triggers no callback.
    EXPECT_EQ(changes, 1);
    EXPECT_FALSE(logDurations.IsChanged());

    // Heal.All is one name, not a part of Heal. Unknown names are listed in lower case, and
    // PrintValues=0 leaves the list out.
    Load("Heal=2\nNoSuch=1\nHeal.All=2\nPrintValues=1");
    EXPECT_NE(reports.Take().find("Unrecognized settings: \n   nosuch\n   heal.all\nSuccessfully parsed!\n"),
        std::string::npos);
    Load("NoSuch=1\nPrintValues=0");
    EXPECT_EQ(reports.Take(), "Parsing " + path + "\nSuccessfully parsed!\n");
}

TEST_F(SettingsFileTest, ListsAllSettingsOnRequest)
{
    std::wstring popup;
    const auto previous = platform::SetMessageBox(
        [&](std::wstring_view caption, std::wstring_view text)
        {
            popup = std::wstring(caption) + L"\n" + std::wstring(text);
            return platform::MessageBoxAnswer::Ok;
        });
    // The popup appears even with PrintValues=0. It shows the changed value Heal=3, while the help
    // shows the default Heal=1.
    Load("PrintHelp=1\nPopupValues=1\nPrintValues=0\nHeal=3");
    platform::SetMessageBox(previous);

    const std::string help = reports.Take();
    EXPECT_NE(
        help.find("#All settings and their defaults:\n  Heal=1                    # How to heal\n  IniWatcher=false"),
        std::string::npos);
    EXPECT_TRUE(
        popup.starts_with(L"settings_tests: " + platform::WideFromNarrow(path) + L"\n\nAll changed settings:\n"));
    EXPECT_NE(popup.find(L"\n  Heal=3  "), std::wstring::npos);
}

TEST(FormatSettingEntry, PutsDescriptionsIntoAColumnOfTheirOwn)
{
    const auto format = [](std::size_t headSize, const std::string& description)
    {
        std::ostringstream stream;
        // Two blanks, the name, = and 1 make up the head, so the name gets four characters fewer
        // than headSize.
        FormatSettingEntry(stream, std::string(headSize - 4, 'n'), "1", description);
        return stream.str().substr(headSize);
    };
    const std::string newLine = "\n" + std::string(28, ' ');
    EXPECT_EQ(format(27, "a  b"), " # a b\n");
    // The head already reaches column 28, so the description moves to the next line.
    EXPECT_EQ(format(28, "a"), " " + newLine + "# a\n");
    EXPECT_EQ(format(20, ""), std::string(8, ' ') + "\n");

    const std::string full(46, 'x'); // leaves room for " y" up to column 79 and no more
    // 28 + 2 for "# " + 46 + 1 + 2 = 79 still fits; one more x makes 80, and y goes to the next
    // line.
    EXPECT_EQ(format(27, full + "x y"), " # " + full + "x y\n");
    EXPECT_EQ(format(27, full + "xx y"), " # " + full + "xx" + newLine + "# y\n");
}

TEST_F(SettingsFileTest, IsReadAgainWhenItChanges)
{
    Load("IniWatcher=1\nHeal=2");
    EXPECT_NE(reports.Take().find("Start watching " + path + "\n"), std::string::npos);

    ReplaceBytes(path, "IniWatcher=1\nHeal=3");
    EXPECT_TRUE(WaitFor([&] { return heal.GetValue() == 3; }));

    const std::string other = folder.File("Other.ini");
    StoreBytes(other, "IniWatcher=1\nHeal=4");
    file.ParseIniFile(other);
    EXPECT_EQ(heal.GetValue(), 4);

    ReplaceBytes(path, "Heal=5"); // nobody's file any more
    ReplaceBytes(other, "IniWatcher=1\nHeal=6");
    EXPECT_TRUE(WaitFor([&] { return heal.GetValue() == 6; }));

    // A removed file resets the settings, and with IniWatcher=1 gone the watch ends too.
    std::filesystem::remove(other);
    EXPECT_TRUE(WaitFor([&] { return heal.GetValue() == 1; }));
    EXPECT_TRUE(
        WaitFor([&] { return reports.Take().find("Watching of " + other + " stopped!\n") != std::string::npos; }));
}

TEST_F(SettingsFileTest, IsReadAgainWhenItChangesWhileItIsApplied)
{
    // The file is rewritten inside the callback, after its old content was read, so the watch must
    // also catch changes made before the parse has ended.
    atFirstChange = [this] { ReplaceBytes(path, "IniWatcher=1\nHeal=3"); };
    Load("IniWatcher=1\nHeal=2");
    EXPECT_TRUE(WaitFor([&] { return heal.GetValue() == 3; }));
}

TEST_F(SettingsFileTest, WatchesTheFileThatWasAppliedLast)
{
    const std::string other = folder.File("Other.ini");
    StoreBytes(other, "IniWatcher=1\nHeal=4");
    // The temporary jthread joins at the end of the statement, so the other file is applied on a
    // second thread before the first callback returns. ParseIniFile must therefore not hold a lock
    // during the callback that a second call needs. The first parse then ends last, yet the watch
    // must stay with the other file.
    atFirstChange = [&] { std::jthread([&] { file.ParseIniFile(other); }); };
    Load("IniWatcher=1\nHeal=2");
    ReplaceBytes(other, "IniWatcher=1\nHeal=5");
    EXPECT_TRUE(WaitFor([&] { return heal.GetValue() == 5; }));
}
} // namespace
