/*
 * Feeds typed lines to the console and reads the answers from the log history, which is shared by
 * the whole process. Lines change settings through overrides that outlive a console, so tests that
 * set something clear them at the end. The engine and the overlay state are made first, since the
 * console works on them.
 */
#include "diagnostics/Console.h"

#include "foundation/log/LogHistory.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "settings/SettingOverrides.h"
#include "settings/qdDebugSettings.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace Verifier
{
TEST(Console, AnswersEveryLine)
{
    qdvRecordedEngine engine;
    OverlayState state{engine};
    Console console(state);
    const LogHistory& log = LogHistory::GetInstance();
    // The order matters: the setting switched on by one line is read by the next, and the last
    // listing still shows it true after the invalid and the empty value. Names match in any case,
    // yet the answer repeats them as typed.
    const std::pair<const char*, const char*> cases[] = {{" ? ", "#<name>\t- Print current value."},
        {"HELP x", "#Invalid command arguments: x"}, {"help\tx", "#Unknown command or setting: help\tx"},
        {"LogDurations=1", "#LogDurations := 1"}, {"logdurations", "#logdurations = true"},
        {"LogDurations = maybe", "#Invalid value: maybe"},
        {"LogDurations =", "#Unknown command or setting: LogDurations ="},
        {"NoSuch = 1", "#Unknown command or setting: NoSuch = 1"},
        {"settings", "#LogDurations = true\t- Print out "
                     "durations of some API calls and "
                     "algorithms"},
        {"memory", "#Memory Usage:"}};
    for (const auto& [line, answer] : cases)
    {
        console.Execute(line);
        // An answer can have several lines; the last one is compared.
        EXPECT_EQ(log.GetLine(log.GetCount() - 1), answer) << line;
    }
    // A blank line must leave no trace, not even an echo, so the count is compared and not the
    // text.
    const std::size_t count = log.GetCount();
    console.Execute(" \t");
    EXPECT_EQ(log.GetCount(), count);

    state.isEngineIdle = false;
    console.Execute("memory");
    EXPECT_EQ(log.GetLine(log.GetCount() - 1), "#The engine is at work.");

    // What was set outlasts a load of the settings file, as what the menus switch does.
    qdDebugSettings::LoadSettings();
    EXPECT_TRUE(qdDebugSettings::GetLogDurations());
    qdDebugSettings::ClearOverrides();
    EXPECT_FALSE(qdDebugSettings::GetLogDurations());
}

/// A slot of 4 x 20 in a box of 21 x 21 nails along Z.
TEST(Console, CountsNails)
{
    qdvRecordedEngine engine;
    OverlayState state{engine};
    Console console(state);
    engine.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
    engine.SetPrecision(1);
    // At precision 1 an edge of 20 carries 21 nails, both ends included, so a side has 21 * 21 =
    // 441.
    engine.SetStockCube({0, 0, 0}, {20, 20, 20}, {}, {});
    const LogHistory& log = LogHistory::GetInstance();
    console.Execute("memory");
    // The lines are counted back from the end of the report, so a line added after them shifts
    // both offsets.
    EXPECT_EQ(log.GetLine(log.GetCount() - 6), "#Z: 441 / 441 supernails (100%)");
    EXPECT_EQ(log.GetLine(log.GetCount() - 3), "#Z: 0 unique points, 0 average per nail");
}

TEST(Console, ReachesRunningEngines)
{
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "qdv_console_test/";
    std::filesystem::create_directories(folder);
    qdvRecordedEngine engine;
    OverlayState state{engine};
    Console console(state);
    console.Execute("LogFilesLocation = " + folder.string());
    console.Execute("ZrbLogEnabled = 1");
    // A changed setting does not reach the engine at once: recording starts, and later stops, with
    // the next call to it.
    EXPECT_FALSE(engine.IsRecording());
    engine.SetMoveID(1);
    EXPECT_TRUE(engine.IsRecording());
    console.Execute("ZrbLogEnabled = 0");
    engine.SetMoveID(2);
    EXPECT_FALSE(engine.IsRecording());
    qdDebugSettings::ClearOverrides();
    std::filesystem::remove_all(folder);
}

TEST(Console, CompletesNamesAsFarAsTheyAgree)
{
    // One match gives the full name in its own spelling. Several give their common beginning, as
    // "DisplayM", unless that adds nothing to what was typed, which then stays as it is, like text
    // without a match.
    EXPECT_EQ(Console::Complete("MEM"), "memory");
    EXPECT_EQ(Console::Complete("displ"), "DisplayM");
    EXPECT_EQ(Console::Complete("displaym"), "displaym");
    EXPECT_EQ(Console::Complete("DisplayMinx"), "DisplayMinX");
    EXPECT_EQ(Console::Complete("nothing like it"), "nothing like it");
}
} // namespace Verifier
