/*
 * Polls a file and reports what differs from the look before. Run does this on the thread that
 * Start launches, and each Check calls at most one of the three notifications, so a file deleted
 * and created again between two looks counts as modified.
 */
#include "foundation/files/qdFileWatcher.h"

#include "foundation/streams/qdFileAccess.h"
#include "platform/qdDebugOutput.h"

#include <condition_variable>
#include <mutex>

namespace misc
{
std::optional<qdFileState> GetFileState(const qdstring& path)
{
    std::error_code error;
    const auto time = std::filesystem::last_write_time(ToPath(path), error);
    if (error)
        return std::nullopt;
    // If the file goes between the two calls, the size is the error value; the next look then
    // finds no file.
    return qdFileState{time, std::filesystem::file_size(ToPath(path), error)};
}

qdFileWatcher::qdFileWatcher(const qdstring& path, std::uint32_t intervalMs, const std::optional<qdFileState>& state)
    : m_path(path), m_interval(intervalMs), m_state(state)
{
}

void qdFileWatcher::Run(const std::stop_token& stop)
{
    std::mutex mutex;
    std::condition_variable_any wake; // only `Stop` ends a wait early
    std::unique_lock lock(mutex);
    // A timeout returns false and leads to a check; a stop request returns true and ends the loop.
    while (!wake.wait_for(lock, stop, m_interval, [&stop] { return stop.stop_requested(); }))
        try
        {
            Check();
        }
        catch (...) // must not end the host's process
        {
            platform::WriteDebugOutput(L"Couldn't follow a change of " + m_path.ToWString() + L"\n");
        }
    m_hasEnded = true;
}

void qdFileWatcher::Check()
{
    // The new state is stored before the notification, so one that throws isn't repeated.
    const std::optional<qdFileState> previous = std::exchange(m_state, GetFileState(m_path));
    if (previous == m_state)
        return;
    if (!m_state)
        OnDeleted(m_path);
    else if (!previous)
        OnCreated(m_path);
    else
        OnModified(m_path);
}
} // namespace misc
