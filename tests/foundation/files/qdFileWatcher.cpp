/*
 * Lets a file appear, change and vanish, and checks what the watcher tells of it. The callbacks
 * gather events in a string under a mutex. The test waits for each event before its next step, so
 * that two changes can't melt into one.
 */
#include "foundation/files/qdFileWatcher.h"

#include "tests/foundation/streams/StreamTesting.h"

#include <gtest/gtest.h>

#include <condition_variable>
#include <mutex>
#include <stdexcept>

namespace
{
/// Notes what it is told and lets the test wait for it.
class Watcher : public misc::qdFileWatcher
{
public:
    explicit Watcher(const std::string& path) : qdFileWatcher(path, 1) { Start(); }
    // Stops before the members go, as a callback still uses them.
    ~Watcher() override { Stop(); }

    std::string WaitForEvent()
    {
        std::unique_lock lock(m_mutex);
        m_hasEvent.wait_for(lock, std::chrono::seconds(10), [this] { return !m_events.empty(); });
        // Empties the list for the next wait; after ten seconds without an event the result is
        // empty.
        return std::exchange(m_events, {});
    }

private:
    void OnCreated(const misc::qdstring&) override { Add("created "); }
    void OnDeleted(const misc::qdstring&) override { Add("deleted "); }
    void OnModified(const misc::qdstring&) override { Add("modified "); }

    void Add(const char* event)
    {
        const std::lock_guard lock(m_mutex);
        m_events += event;
        m_hasEvent.notify_all();
        throw std::runtime_error("the next event is told all the same");
    }

    std::mutex m_mutex;
    std::condition_variable m_hasEvent;
    std::string m_events;
};

TEST(qdFileWatcher, TellsWhatHappensToAFile)
{
    const TemporaryFolder folder;
    const std::string file = folder.File("Settings.ini");
    Watcher watcher(file);
    StoreBytes(file, "");
    EXPECT_EQ(watcher.WaitForEvent(), "created ");
    std::filesystem::last_write_time(file, std::filesystem::file_time_type::clock::now() - std::chrono::hours(1));
    EXPECT_EQ(watcher.WaitForEvent(), "modified ");

    const std::string longer = folder.File("longer"); // written within the same tick of the clock
    StoreBytes(longer, "more");
    // Only the time is the same; the size goes from 0 to 4 bytes.
    std::filesystem::last_write_time(longer, std::filesystem::last_write_time(file));
    std::filesystem::rename(longer, file);
    EXPECT_EQ(watcher.WaitForEvent(), "modified ");

    std::filesystem::remove(file);
    EXPECT_EQ(watcher.WaitForEvent(), "deleted ");

    // Stopping again must do no harm, and the destructor does it a third time.
    watcher.Stop();
    watcher.Stop();
}

TEST(qdFileWatcher, StopsAtOnceWhateverItsInterval)
{
    misc::qdFileWatcher watcher(L"missing", 3600000);
    // The test can end only when the destructor has cut the wait short.
    watcher.Start();
}
} // namespace
