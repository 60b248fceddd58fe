#pragma once

#include "foundation/qdstring.h"

#include <atomic>
#include <chrono>
#include <filesystem>
#include <optional>
#include <thread>

namespace misc
{
/// What tells one state of a file from another. Two changes may share a tick of the clock.
struct qdFileState
{
    std::filesystem::file_time_type lastWriteTime;
    std::uintmax_t size = 0;

    friend bool operator==(const qdFileState&, const qdFileState&) = default;
};

/// None without a file.
std::optional<qdFileState> GetFileState(const qdstring& path);

/// Looks at a file at fixed intervals, on a thread of its own, and tells the derived class what has happened to it. The
/// derived class calls `Start` when it is built and `Stop` first thing in its destructor.
class qdFileWatcher
{
public:
    /// Tells what happens to the file from here on, or what has happened since an earlier state.
    qdFileWatcher(const qdstring& path, std::uint32_t intervalMs) : qdFileWatcher(path, intervalMs, GetFileState(path))
    {
    }
    qdFileWatcher(const qdstring& path, std::uint32_t intervalMs, const std::optional<qdFileState>& state);
    virtual ~qdFileWatcher() { Stop(); }

    qdFileWatcher& operator=(qdFileWatcher&&) = delete;

    void Start()
    {
        m_thread = std::jthread([this](const std::stop_token& stop) { Run(stop); });
    }

    /// Waits until a notification that is under way has returned, so a notification must not call it.
    void Stop() { m_thread = {}; }

    /// The same without waiting: from then on, `HasEnded` tells whether the last notification has returned.
    void AskToStop() { m_thread.request_stop(); }
    bool HasEnded() const { return m_hasEnded; }

protected:
    virtual void OnCreated(const qdstring& path) {}
    virtual void OnDeleted(const qdstring& path) {}
    virtual void OnModified(const qdstring& path) {}

private:
    void Run(const std::stop_token& stop);
    void Check();

    const qdstring m_path;
    const std::chrono::milliseconds m_interval;
    std::optional<qdFileState> m_state;
    std::atomic<bool> m_hasEnded = false;
    std::jthread m_thread;
};
} // namespace misc
