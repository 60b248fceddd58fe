#pragma once

#include "settings/IniWatcher.h"
#include "settings/MessageOutput.h"
#include "settings/Registry.h"

#include <functional>
#include <mutex>
#include <utility>

namespace qdDebugSettings::detail
{
/// Brings the settings of a registry in line with their file: those that it names get its values, all others their
/// defaults. A file that sets `IniWatcher` is read again whenever it changes.
class SettingsFile
{
public:
    /// `onChange` runs after each pass that stored values, on its thread and without the lock.
    SettingsFile(const Registry& registry, std::function<void()> onChange);
    ~SettingsFile() { StopWatching(); }

    /// Reads the file; bad ones are reported, not thrown.
    void ParseIniFile(const misc::qdstring& fileName);

    /// Ends the watch for good, and waits for a pass that it has started.
    void StopWatching();

    /// For a forked process, which has none of the threads that watch. The next pass starts new ones.
    void LoseWatch() { new IniWatcher(std::exchange(m_watcher, IniWatcher())); }

    // Passes wait from one to the other.
    void Hold() { m_mutex.lock(); }
    void GoOn() { m_mutex.unlock(); }

private:
    void Reparse();
    void Pass(std::unique_lock<std::mutex>& lock);
    void Apply(const misc::qdstring& path, bool exists, std::ostream& log, std::unique_lock<std::mutex>& lock);

    const Registry& m_registry;
    const std::function<void()> m_onChange;
    const MessageOutput m_messages;

    std::mutex m_mutex; ///< held by a pass, and for all below
    misc::qdstring m_fileName;
    int m_storedPasses = 0;
    IniWatcher m_watcher;
    bool m_mayWatch = true;
};

/// The file beside the program, else the one in the current directory, else the name as it is.
misc::qdstring FindIniFile(const misc::qdstring& fileName);
} // namespace qdDebugSettings::detail
