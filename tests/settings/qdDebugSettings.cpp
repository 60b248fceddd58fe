/*
 * Tests the debug settings: their defaults, access by name, and loading from a settings file, also
 * while other threads read them or the process forks. The first three tests need no file; one
 * expands the settings table into a check per entry, the others list, read and set entries by
 * name. The tests on LoadedSettingsTest load from a path in a temporary folder and look at the
 * result through the typed getters. Settings, overrides and the debug output sink belong to the
 * whole process, so whatever a test changes must be undone before the next one runs.
 */
#include "settings/qdDebugSettings.h"

#include "platform/qdDebugOutput.h"
#include "settings/SettingOverrides.h"

#include "tests/foundation/streams/StreamTesting.h"

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cfloat>
#include <chrono>
#include <climits>
#include <map>
#include <thread>
#include <typeindex>

namespace
{
using namespace qdDebugSettings;

// Table entries per C++ type, tallied by ExpectDefault and compared at the end of
// StartWithTheirDefaults, so an entry that is added, dropped or given another type shows up there.
std::map<std::type_index, int> counts;

// Goes through the text interface: the default is converted by the same ConvertToString as the
// setting's type uses, so the comparison doesn't depend on how a float or a point is written.
template <class T>
void ExpectDefault(const char* name, const T& defaultValue, const char* description)
{
    ++counts[typeid(T)];
    EXPECT_EQ(GetValue(name), detail::RegisteredSetting<T>::ConvertToString(defaultValue)) << name;
    EXPECT_EQ(GetDescription(name), description) << name;
}

// Takes what the typed getter returned, which shows that the getter and the table agree on the
// value itself and not just on its text.
template <class T>
void ExpectFromGetter(const char* name, const T& value, const T& defaultValue)
{
    EXPECT_EQ(value, defaultValue) << name;
}

TEST(qdDebugSettings, StartWithTheirDefaults)
{
// The table is a list of macro calls, and these two definitions turn each into checks.
// QD_SETTING_BY_NAME entries have no getter to call, so they are checked by name alone; QD_SETTING
// does the same and then calls Get##name() too. Both must be defined before the include and are
// undefined after it, so that the table can be expanded differently elsewhere.
#define QD_SETTING_BY_NAME(type, name, defaultValue, description) ExpectDefault<type>(#name, defaultValue, description);
#define QD_SETTING(type, name, defaultValue, description)                                                              \
    QD_SETTING_BY_NAME(type, name, defaultValue, description)                                                          \
    ExpectFromGetter<type>(#name, Get##name(), defaultValue);
#include "settings/qdSettingsTable.inc"
#undef QD_SETTING
#undef QD_SETTING_BY_NAME

    // The numbers add up to 374, the count of values that the next test expects from GetSettings;
    // a new setting changes both places.
    const std::map<std::type_index, int> expected = {{typeid(bool), 215}, {typeid(int), 93}, {typeid(float), 48},
        {typeid(double), 5}, {typeid(Text), 10}, {typeid(Point3f), 2}, {typeid(Point3i), 1}};
    EXPECT_EQ(counts, expected);
}

TEST(qdDebugSettings, AreListedByNameWhateverItsCase)
{
    // The entry put in beforehand shows that GetSettings appends to its vectors and doesn't clear
    // them. It also shifts the names by one against the values and descriptions.
    std::vector<misc::qdstring> names = {L"before"};
    std::vector<misc::qdstring> values;
    std::vector<misc::qdstring> descriptions;
    GetSettings(names, values, descriptions);

    ASSERT_EQ(names.size(), 375u);
    ASSERT_EQ(values.size(), 374u);
    ASSERT_EQ(descriptions.size(), 374u);
    // Digits sort before letters, and the two names that start alike are told apart by Angle
    // coming before Error.
    EXPECT_EQ(std::vector(names.begin(), names.begin() + 5),
        (std::vector<misc::qdstring>{L"before", L"3xGEShowDebug", L"5xSolidStampingMaxAngle",
            L"5xSolidStampingMaxError", L"AbortOperationThrowsException"}));
    // The last -1 makes up for "before": a name at index 5 of names has its value at index 4 of
    // values.
    const auto position = std::ranges::find(names, misc::qdstring(L"WeakUCDetectionValue")) - names.begin() - 1;
    EXPECT_EQ(values[position], L"0.94");
    EXPECT_EQ(descriptions[position], L"roughly 20 degree allowed between moves");
}

TEST(qdDebugSettings, AreSetByNameWhateverItsCase)
{
    // Set to 1 and then to 0 under two spellings, so that both calls must have reached the one
    // setting behind GetZrbLogEnabled().
    SetDefaultValue(L"zRBlOGeNABLED", L"1");
    EXPECT_TRUE(GetZrbLogEnabled());
    SetDefaultValue(L"ZrbLogEnabled", L"0");
    EXPECT_FALSE(GetZrbLogEnabled());

    EXPECT_EQ(MessageOf([] { SetValue(L"NoSuch", L"1"); }),
        L"qdDebugSettings::detail::SetValue: Cannot find debug setting \"NoSuch\"");
    EXPECT_EQ(MessageOf([] { GetValue(L"PrintHelp"); }), // known to the settings file only
        L"qdDebugSettings::detail::GetValue: Cannot find debug setting \"PrintHelp\"");
}

/// Loads the settings file from a folder of its own, and leaves all settings at their defaults.
class LoadedSettingsTest : public testing::Test
{
protected:
    // Members are initialized before this body runs, so path is ready and the quiet sink is
    // already in place.
    LoadedSettingsTest() { SetIniFileName(path); }
    ~LoadedSettingsTest() override
    {
        // The order matters: with the file gone, LoadSettings finds nothing to apply and falls
        // back to the defaults. Loading also fills in LogFilesLocation, so that is emptied
        // afterwards, and the sink goes back last so that output from this load doesn't reach the
        // previous one.
        std::filesystem::remove(path);
        LoadSettings();
        SetDefaultValue(L"LogFilesLocation", L"");
        platform::SetDebugOutputSink(previousSink);
    }

    TemporaryFolder folder;
    // Declared after folder, which its initializer uses.
    const std::string path = folder.File("VerifierEngine.ini");
    // Installing the silent sink returns the one it replaces, which is kept for the destructor.
    platform::DebugOutputSink previousSink = platform::SetDebugOutputSink([](std::wstring_view) {});
};

TEST_F(LoadedSettingsTest, AreAppliedByTheLogsTheOverlayAndTheEngines)
{
    std::wstring output;
    platform::SetDebugOutputSink([&output](std::wstring_view text) { output += text; });
    // The count may have any value by now, so the checks below compare with this start.
    const std::uint64_t changeCount = GetChangeCount();

    StoreBytes(path, "ShowDebugMessages=1");
    LoadSettingsOnce();
    EXPECT_EQ(GetChangeCount(), changeCount + 1);
    // Without a location in the file, loading sets the folder of the running program, with a slash
    // at its end.
    EXPECT_EQ(
        GetLogFilesLocation().ToUtf8(), std::filesystem::read_symlink("/proc/self/exe").parent_path().string() + "/");

    // This folder is never created, so logging to it must fail and leave a message in the sink.
    const std::string missing = folder.File("missing/");
    StoreBytes(path, "LogToFile=1\nLogFilesLocation=" + missing + "\nShowDebugMessages=1\nRefineFactor=3");
    output.clear();
    // A second LoadSettingsOnce doesn't read the changed file, hence no message. LoadSettings
    // below does read it.
    LoadSettingsOnce();
    EXPECT_EQ(output, L"");
    // The override is given in another case than the setting's name and wins over the 3 in the
    // file.
    Override("refineFACTOR", "7");
    LoadSettings();
    EXPECT_NE(output.find(L"Could not log to file in " + misc::qdstring(missing).ToWString() + L"!"), output.npos);
    EXPECT_EQ(GetRefineFactor(), 7);
    // One step for the first LoadSettingsOnce and one for LoadSettings; neither the repeated
    // LoadSettingsOnce nor Override adds any.
    EXPECT_EQ(GetChangeCount(), changeCount + 2);
    // Without the override, the value from the file shows again, with no further load.
    ClearOverrides();
    EXPECT_EQ(GetRefineFactor(), 3);
    // The sink in use refers to the local output, which is gone when the destructor loads again.
    platform::SetDebugOutputSink([](std::wstring_view) {});
}

#ifndef __SANITIZE_ADDRESS__ // a worker would wait for memory if another thread was just asking for some
/// Each reset and each engine that goes loads them, in any thread of a server that forks workers.
TEST_F(LoadedSettingsTest, LoadInProcessesThatForkMeanwhile)
{
    constexpr unsigned kPatience = 60; // seconds, until the system ends the worker
    LoadSettingsOnce();
    // A jthread asks its thread to stop and joins it when destroyed, so the loops also end when an
    // ASSERT leaves the test early.
    const std::jthread server(
        [](const std::stop_token& stop)
        {
            while (!stop.stop_requested())
                LoadSettings();
        });
    const std::jthread reader(
        [](const std::stop_token& stop)
        {
            while (!stop.stop_requested())
            {
                GetLogFilesLocation();
                detail::ReapplyOverrides();
            }
        });
    for (int i = 0; i < 100; ++i)
    {
        // The child has a copy of the calling thread alone. A lock that the server or the reader
        // holds at this moment would stay locked in the child for good, and LoadSettings would
        // wait for it forever.
        const pid_t worker = fork();
        if (worker == 0)
        {
            // Turns such a wait into a death by signal, which gives a status other than 0.
            alarm(kPatience);
            LoadSettings();
            // Leaves without running exit handlers or static destructors, which belong to the
            // parent.
            _exit(0);
        }
        // Stays -1 if fork or waitpid fails, so that this counts as a failure too.
        int status = -1;
        waitpid(worker, &status, 0);
        ASSERT_EQ(status, 0);
    }
}

/// The thread that watches the file stays behind.
TEST_F(LoadedSettingsTest, AreWatchedAnewByAForkedProcess)
{
    constexpr unsigned kPatience = 60; // seconds, until the system ends the worker
    StoreBytes(path, "IniWatcher=1");
    LoadSettings();
    const pid_t worker = fork();
    if (worker == 0)
    {
        alarm(kPatience);
        platform::SetDebugOutputSink([](std::wstring_view) {});
        // Has to start a new watching thread, as the parent's wasn't copied by fork.
        LoadSettings();
        StoreBytes(path, "IniWatcher=1\nRefineFactor=3");
        // Nothing loads the settings after the file was written, so the 3 can come from the
        // child's own watcher alone; the alarm bounds the wait.
        while (GetRefineFactor() != 3)
            std::this_thread::yield();
        _exit(0);
    }
    int status = -1;
    waitpid(worker, &status, 0);
    EXPECT_EQ(status, 0);
}
#endif

TEST_F(LoadedSettingsTest, ReachRunningThreadsWhole)
{
    // Makes content whose parts can be checked for mixing: for 13, RefineFactor is 13,
    // WarnByRefine is 113 times the digit 3, and EccentricPos is 3 3 3. The text changes its
    // length with each step as well as its digit.
    const auto makeContent = [](int n)
    {
        const std::string digit = std::to_string(n % 10);
        return "IniWatcher=1\nRefineFactor=" + std::to_string(n) + "\nWarnByRefine=" + std::string(100 + n, digit[0]) +
               "\nEccentricPos=" + digit + " " + digit + " " + digit;
    };
    constexpr int kLast = 20;
    StoreBytes(path, makeContent(0));
    LoadSettings();

    std::atomic<bool> isTorn = false;
    std::vector<std::jthread> engines;
    for (int i = 0; i < 4; ++i)
        engines.emplace_back(
            [&]
            {
                // The last RefineFactor is also the signal to stop; these threads don't look at a
                // stop token.
                while (GetRefineFactor() != kLast)
                {
                    const std::wstring text = GetWarnByRefine().ToWString();
                    const Point3f point = GetEccentricPos();
                    // A text of different characters or a point of different coordinates was read
                    // halfway through a change. Text and point are not compared with each other,
                    // as a load may fall between the two getters.
                    if (text.find_first_not_of(text[0]) != text.npos || point.x != point.y || point.y != point.z)
                        isTorn = true;
                }
            });
    for (int n = 1; n < kLast; ++n)
    {
        ReplaceBytes(path, makeContent(n));
        LoadSettings();
        // Changes the text by a second route, to a shorter one that is uniform too and so passes
        // the check.
        SetValue(L"WarnByRefine", std::string(50, 'x'));
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    ReplaceBytes(path, makeContent(kLast)); // reaches the engines by itself
    // Joins the threads, which lasts until the watcher has brought them the last content.
    engines.clear();
    EXPECT_FALSE(isTorn);
}
} // namespace
