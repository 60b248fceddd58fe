#pragma once

#include "foundation/qdstring.h"

#include <chrono>
#include <filesystem>
#include <optional>
#include <thread>

namespace misc
{
/// Looks at a file at fixed intervals, on a thread of its own, and tells the derived class what has happened to it. The
/// derived class calls `Start` when it is built and `Stop` first thing in its destructor.
class qdFileWatcher
{
public:
    /// What happens to the file from here on is told.
    qdFileWatcher(const qdstring& path, std::uint32_t intervalMs);
    virtual ~qdFileWatcher();

    qdFileWatcher(const qdFileWatcher&) = delete;
    qdFileWatcher& operator=(const qdFileWatcher&) = delete;

    void Start();

    /// Waits until a notification that is under way has returned, so a notification must not call it.
    void Stop();

protected:
    virtual void OnCreated(const qdstring& path) {}
    virtual void OnDeleted(const qdstring& path) {}
    virtual void OnModified(const qdstring& path) {}

private:
    using Time = std::optional<std::filesystem::file_time_type>; ///< none without a file

    Time GetLastWriteTime() const;
    void Run(const std::stop_token& stop);
    void Check();

    const qdstring m_path;
    const std::chrono::milliseconds m_interval;
    Time m_lastWriteTime;
    std::jthread m_thread;
};
} // namespace misc
