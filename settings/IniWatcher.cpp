#include "settings/IniWatcher.h"

#include "settings/FileWatcher.h"
#include "settings/MessageOutput.h"

#include <chrono>

namespace qdDebugSettings::detail
{
IniWatcher::IniWatcher() = default;
IniWatcher::~IniWatcher() = default;
IniWatcher::IniWatcher(IniWatcher&&) noexcept = default;
IniWatcher& IniWatcher::operator=(IniWatcher&&) noexcept = default;

void IniWatcher::Update(bool isWanted, const misc::qdstring& path, const std::optional<misc::qdFileState>& state,
    const std::function<void()>& onChange, const MessageOutput& messages)
{
    if (m_watcher && (!isWanted || path != m_path))
    {
        StopAsynchronously();
        messages.Write("Watching of " + m_path.WideToAnsi() + " stopped!");
    }
    if (isWanted && !m_watcher)
    {
        messages.Write("Start watching " + path.WideToAnsi());
        m_watcher = std::make_unique<FileWatcher>(path, state, onChange);
        m_path = path;
    }
}

void IniWatcher::StopAsynchronously()
{
    std::erase_if(m_endings, [](const Ending& ending)
        { return !ending.end.valid() || ending.end.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });

    Ending& ending = m_endings.emplace_back();
    ending.end = std::async(std::launch::async, [watcher = m_watcher.get()] { watcher->Stop(); });
    ending.watcher = std::move(m_watcher);
}
} // namespace qdDebugSettings::detail
