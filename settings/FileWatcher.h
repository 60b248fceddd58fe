#pragma once

#include "foundation/files/qdFileWatcher.h"

#include <functional>

namespace qdDebugSettings::detail
{
/// Calls back on a thread of its own whenever the settings file is created, deleted or modified.
class FileWatcher final : public misc::qdFileWatcher
{
public:
    /// Also for changes since the state.
    FileWatcher(
        const misc::qdstring& path, const std::optional<misc::qdFileState>& state, std::function<void()> onChange);
    ~FileWatcher() override;

private:
    void OnCreated(const misc::qdstring& path) override;
    void OnDeleted(const misc::qdstring& path) override;
    void OnModified(const misc::qdstring& path) override;

    const std::function<void()> m_onChange;
};
} // namespace qdDebugSettings::detail
