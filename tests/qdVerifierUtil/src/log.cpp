/*
 * Checks what the log settings switch on, how the profile adds up, and that logging survives
 * forks. The fixture redirects the debug output into a string and points the settings at a file in
 * a temporary folder; its loader rewrites that file, forgets the captured text and reads the
 * settings again, so each expectation concerns the messages since the last load. Two tests fork
 * workers, which leave by `_exit` and never return into the test framework.
 */
#include "foundation/log/LogMessage.h"
#include "foundation/streams/qdvCompressedOutputFileStream.h"
#include "platform/qdDebugOutput.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "qdVerifierUtil/src/log/qdvBenchmark.h"
#include "qdVerifierUtil/src/log/qdvBinOutputStream.h"
#include "settings/qdDebugSettings.h"

#include "tests/foundation/streams/StreamTesting.h"

#include <sys/wait.h>
#include <unistd.h>

#include <thread>

namespace
{
/// The log as the settings file wants it.
class LogSettingsTest : public testing::Test
{
protected:
    // The sink holds `this`, so the destructor has to take it away again before `output` is gone.
    LogSettingsTest()
    {
        platform::SetDebugOutputSink([this](std::wstring_view text) { output += text; });
        qdDebugSettings::SetIniFileName(path);
    }
    ~LogSettingsTest() override
    {
        // Goes back to empty settings while the sink and the folder still exist, as members are
        // destroyed only after this body.
        Load("");
        platform::SetDebugOutputSink({});
    }

    void Load(const std::string& settings)
    {
        StoreBytes(path, settings);
        // Cleared before the settings are read, so that messages from the reading itself are kept.
        output.clear();
        qdDebugSettings::LoadSettings();
    }

    TemporaryFolder folder;
    // Must stay below `folder`, since members are initialized in the order of their declaration.
    std::string path = folder.File("Settings.ini");
    std::wstring output;
};

TEST_F(LogSettingsTest, SupportLogTurnsOnAllLogs)
{
    const std::string logs = folder.File("a/b");
    // The explicit LogDurations=0 has to lose against SupportLog. The folder is nested, so its
    // parent must be created as well.
    Load("SupportLog=" + logs + "\nLogDurations=0");
    EXPECT_NE(output.find(L"):\t Created directory for supportLog=" + misc::qdstring(logs).ToWString()), output.npos);
    EXPECT_TRUE(qdDebugSettings::GetLogDurations() && qdDebugSettings::GetShowDebugMessages() &&
                qdDebugSettings::GetZrbLogEnabled() && qdDebugSettings::GetNCLogEnabled());

    Verifier::LogMessage(L"a line");
    const std::filesystem::directory_iterator file(logs);
    EXPECT_TRUE(LoadBytes(file->path()).ends_with(":\t a line\n"));
    // With a support log, lines go to the file and not to the debug output.
    EXPECT_EQ(output.find(L"a line"), output.npos);

    Load(""); // closes the file
    // The path is that of the settings file itself, so no directory can be made there, and the
    // logs must then stay off.
    Load("SupportLog=" + path);
    EXPECT_NE(output.find(L"Could not create directory for supportLog="), output.npos);
    EXPECT_FALSE(qdDebugSettings::GetLogDurations());
}

TEST_F(LogSettingsTest, TheProfileAddsUpWhatHasTheSameName)
{
    using namespace Verifier::qdvBenchmark;
    Load("ShowDebugMessages=1");
    ResetProfile();
    AddToProfile("Engine::Cut", 0.5);
    AddToProfile("Engine::Cuts", 2);
    // The same name at another address: entries must be matched by their text, giving 0.5 + 0.25 =
    // 0.75 s in 2 calls. The longer name above must keep an entry of its own.
    AddToProfile(std::string("Engine::Cut").c_str(), 0.25);
    PrintProfile();
    EXPECT_NE(output.find(L"Profile:\n     0.75 s, 2 Calls     Engine::Cut\n     2 s, 1 Calls     Engine::Cuts\n"),
        output.npos);

    ResetProfile();
    output.clear();
    PrintProfile();
    EXPECT_TRUE(output.ends_with(L"):\t Profile:\n\n"));
}

#ifndef __SANITIZE_ADDRESS__ // a worker would wait for memory if another thread was just asking for some
// Only the forking thread lives on in the child. A lock that the busy thread holds at that moment
// would stay locked there for good, and the worker would hang at its first log call.
TEST_F(LogSettingsTest, ForkedProcessesLogWhateverOtherThreadsDidMeanwhile)
{
    constexpr unsigned kPatience = 60; // seconds, until the system ends the worker
    Load("");
    // Drops the text, which the busy thread would otherwise pile up in `output`.
    platform::SetDebugOutputSink([](std::wstring_view) {});
    const std::pair<const char*, void (*)()> cases[] = {
        {"lines", [] { Verifier::LogMessage(L"a line"); }},
        {"times", [] { Verifier::qdvBenchmark::AddToProfile("Engine::Cut", 1); }},
        {"drawings", Verifier::qdvDebugDrawGroup::ClearAll},
    };
    for (const auto& [name, log] : cases)
    {
        SCOPED_TRACE(name);
        // Leaving the scope requests the stop and joins the thread, also when the assertion below
        // ends the test early.
        const std::jthread server(
            [log = log](const std::stop_token& stop)
            {
                while (!stop.stop_requested())
                    log();
            });
        // Repeated, because a single fork would rarely fall into the moment when the other thread
        // is inside the logging code.
        for (int i = 0; i < 50; ++i)
        {
            const pid_t worker = fork();
            if (worker == 0)
            {
                // Set in the child, as a pending alarm isn't inherited over a fork. A hanging
                // worker is killed by the signal, which makes its status nonzero.
                alarm(kPatience);
                platform::SetDebugOutputSink([](std::wstring_view) {});
                log();
                _exit(0);
            }
            // If the fork fails, `waitpid` has no child to report and leaves this -1, so the
            // assertion fails instead of passing unnoticed.
            int status = -1;
            waitpid(worker, &status, 0);
            ASSERT_EQ(status, 0);
        }
    }
}
#endif

TEST_F(LogSettingsTest, LinesAreNotLostWithoutAFile)
{
    const std::string missing = folder.File("missing");
    Load("ShowDebugMessages=1\nLogToFile=1\nLogFilesLocation=" + missing);
    EXPECT_NE(output.find(L"Could not log to file in " + misc::qdstring(missing).ToWString() + L"!"), output.npos);
    Verifier::LogMessage(L"a line");
    EXPECT_TRUE(output.ends_with(L":\t a line\n"));
}

/// At its exit, a process also writes what the C library keeps for the open files of its parent.
TEST(FilesOfAServer, StayWholeWhenAWorkerExits)
{
    const TemporaryFolder folder;
    std::string contents[2];
    // Doubles as the index below: contents[0] comes from the run without a worker, contents[1]
    // from the run with one.
    for (const bool forks : {false, true})
    {
        // All files are opened before the fork, so that whatever their opening left in buffers is
        // copied into the worker.
        VerifierUtil::qdvBinOutputStream log(folder.File("log"), true);
        VerifierUtil::qdvBinOutputStream plainLog(folder.File("plainLog"), false);
        Verifier::qdvCompressedOutputFileStream state(folder.File("state"));
        if (forks)
        {
            // Otherwise the worker would print the pending test output a second time.
            std::fflush(stdout);
            const pid_t worker = fork();
            if (worker == 0)
            {
                std::fflush(nullptr); // as `exit` does
                _exit(0);
            }
            waitpid(worker, nullptr, 0);
        }
        for (VerifierUtil::qdvBinOutputStream* const file : {&log, &plainLog})
        {
            file->Write("a call", 6);
            file->Close();
        }
        state.Write("a stock", 7);
        // The stream is still open when its file is read below, so its data must be pushed out
        // first.
        state.Flush();
        contents[forks] =
            LoadBytes(folder.File("log")) + LoadBytes(folder.File("plainLog")) + LoadBytes(folder.File("state"));
    }
    // Bytes that a worker wrote from its copy of a buffer would appear twice in the second run.
    EXPECT_EQ(contents[0], contents[1]);
}
} // namespace
