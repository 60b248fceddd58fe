/*
 * Writes to the log from several threads, first into a file and then into a stream that is
 * exchanged meanwhile. The first test reads the file back and wants each line whole. In the second
 * a thread writes without pause while the test plugs in one window after the other. No window may
 * be written to once SetDebugOutput has replaced it.
 */
#include "foundation/log/LogMessage.h"
#include "foundation/log/qdvLogFileSink.h"
#include "foundation/qdVerifierGlobalData.h"

#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <regex>
#include <streambuf>
#include <thread>
#include <vector>

namespace
{
TEST(LogFile, KeepsWholeLinesOfAllThreads)
{
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "qdv_log_test";
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);

    Verifier::qdvLogFileSink sink;
    // Without an open file a line is refused, and it must not turn up in the file later.
    EXPECT_FALSE(sink.Write("nobody listens"));
    sink.Open(folder.string() + "/");
    sink.Open(folder.string() + "/"); // goes on with the same file
    constexpr int kThreads = 4;
    constexpr int kLines = 200;
    {
        std::vector<std::jthread> threads;
        for (int t = 0; t < kThreads; ++t)
            threads.emplace_back(
                [&sink]
                {
                    for (int i = 0; i < kLines; ++i)
                        sink.Write(L"a line with an \u00e4");
                });
    }
    sink.Close();

    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::directory_iterator(folder))
        files.push_back(entry.path());
    ASSERT_EQ(files.size(), 1u);
    std::ifstream file(files[0]);
    int lines = 0;
    // The pattern covers the whole line, so text of two threads mixed into one fails.
    for (std::string line; std::getline(file, line); ++lines)
        EXPECT_TRUE(std::regex_match(line, std::regex(" +0\\.\\d\\d s - a line with an \u00e4"))) << line;
    EXPECT_EQ(lines, kThreads * kLines);
}

/// A host's window for the log, which takes its time and has the engine draw.
class LogWindow : public std::wstreambuf
{
public:
    std::atomic<int> lines = 0;
    std::atomic<bool> isClosed = false;

private:
    std::streamsize xsputn(const wchar_t*, std::streamsize count) override
    {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        EXPECT_FALSE(isClosed);
        // The first write logs again from within the log, which must not block. The nested write
        // counts as the second, so it goes no deeper.
        if (++lines == 1)
            Verifier::LogMessage("drawn");
        return count;
    }
    // Accepts single characters without counting them; the inherited method would report a failure
    // to the stream.
    int_type overflow(int_type character) override { return traits_type::not_eof(character); }
};

TEST(DebugOutput, MayGoWhileOtherThreadsWrite)
{
    LogWindow windows[20];
    // Without a buffer the stream drops what it gets.
    std::wostream nowhere(nullptr);
    Verifier::qdVerifierGlobalData engine{nullptr, &nowhere};
    // Declared last, so that it is stopped and joined before the engine and the windows go.
    const std::jthread writer(
        [&](const std::stop_token& stop)
        {
            const Verifier::qdvGlobalDataScope scope(engine);
            while (!stop.stop_requested())
                Verifier::LogMessage("a line");
        });
    for (LogWindow& window : windows)
    {
        std::wostream stream(&window);
        Verifier::SetDebugOutput(engine, &stream);
        while (window.lines < 3)
            std::this_thread::yield();
        // Must not return while a write to the window is under way, since the stream ends with
        // this round.
        Verifier::SetDebugOutput(engine, &nowhere);
        window.isClosed = true;
    }
}
} // namespace
