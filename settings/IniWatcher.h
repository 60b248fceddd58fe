#pragma once

#include "foundation/files/qdFileWatcher.h"

#include <functional>
#include <memory>
#include <vector>

namespace qdDebugSettings::detail
{
class MessageOutput;

/// Watches the settings file for as long as it asks for that. It has no lock of its own: `Update` runs under that of
/// the passes over the file, the destructor without, since it waits for a pass that the watcher may be in.
class IniWatcher
{
public:
    /// Starts, stops or moves the watch. The watcher's own thread may ask for it. `state` is that in which the file was
    /// read.
    void Update(bool isWanted, const misc::qdstring& path, const std::optional<misc::qdFileState>& state,
        const std::function<void()>& onChange, const MessageOutput& messages);

private:
    std::unique_ptr<misc::qdFileWatcher> m_watcher;
    misc::qdstring m_path;
    std::vector<std::unique_ptr<misc::qdFileWatcher>> m_ending; ///< maybe still in their last callback
};
} // namespace qdDebugSettings::detail
