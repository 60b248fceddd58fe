/*
 * Passes each change of the settings file that the polling base class notices to one callback.
 */
#include "settings/FileWatcher.h"

#include <chrono>
#include <thread>

namespace qdDebugSettings::detail
{
namespace
{
constexpr unsigned kPollIntervalMs = 50;
constexpr std::chrono::milliseconds kTimeToFinishWriting(10);
} // namespace

FileWatcher::FileWatcher(
    const misc::qdstring& path, const std::optional<misc::qdFileState>& state, std::function<void()> onChange)
    : misc::qdFileWatcher(path, kPollIntervalMs, state), m_onChange(std::move(onChange))
{
    // Started last, since the callbacks need `m_onChange` to be constructed.
    Start();
}

FileWatcher::~FileWatcher()
{
    // Stopped here, while `m_onChange` still exists.
    Stop();
}

void FileWatcher::OnCreated(const misc::qdstring&)
{
    m_onChange();
}

void FileWatcher::OnDeleted(const misc::qdstring&)
{
    m_onChange();
}

void FileWatcher::OnModified(const misc::qdstring&)
{
    // The writer may not be done yet when the change is seen.
    std::this_thread::sleep_for(kTimeToFinishWriting);
    m_onChange();
}
} // namespace qdDebugSettings::detail
