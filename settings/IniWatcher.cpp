/*
 * Keeps at most one active watcher on the settings file and replaces it when the path changes. A
 * replaced watcher is only asked to stop and then parked, because the request may come from its
 * own callback; it is destroyed in a later update, once it has ended, or together with the owner.
 */
#include "settings/IniWatcher.h"

#include "settings/MessageOutput.h"

#include <chrono>
#include <system_error>
#include <thread>

namespace qdDebugSettings::detail
{
namespace
{
constexpr unsigned kPollIntervalMs = 50;
constexpr std::chrono::milliseconds kTimeToFinishWriting(10);

/// Calls back on a thread of its own whenever the settings file is created, deleted or modified, also for changes since
/// the state.
class FileWatcher final : public misc::qdFileWatcher
{
public:
    FileWatcher(
        const misc::qdstring& path, const std::optional<misc::qdFileState>& state, std::function<void()> onChange)
        : misc::qdFileWatcher(path, kPollIntervalMs, state), m_onChange(std::move(onChange))
    {
        // Not before the body: the thread may call back at once and needs `m_onChange`.
        Start();
    }
    ~FileWatcher() override { Stop(); }

private:
    void OnCreated(const misc::qdstring&) override { m_onChange(); }
    void OnDeleted(const misc::qdstring&) override { m_onChange(); }
    void OnModified(const misc::qdstring&) override
    {
        std::this_thread::sleep_for(kTimeToFinishWriting);
        m_onChange();
    }

    const std::function<void()> m_onChange;
};
} // namespace

void IniWatcher::Update(bool isWanted, const misc::qdstring& path, const std::optional<misc::qdFileState>& state,
    const std::function<void()>& onChange, const MessageOutput& messages)
try
{
    if (m_watcher && (!isWanted || path != m_path))
    {
        // Only watchers that have ended are destroyed here, so this thread never waits for itself.
        std::erase_if(m_ending, [](const auto& watcher) { return watcher->HasEnded(); });
        m_watcher->AskToStop();
        // The move leaves `m_watcher` empty, so a changed path gets its new watcher just below.
        m_ending.push_back(std::move(m_watcher));
        messages.Write("Watching of " + m_path.WideToAnsi() + " stopped!");
    }
    if (isWanted && !m_watcher)
    {
        messages.Write("Start watching " + path.WideToAnsi());
        m_watcher = std::make_unique<FileWatcher>(path, state, onChange);
        m_path = path;
    }
}
catch (const std::system_error&)
{
    // `m_watcher` is still empty if creating it threw, so the next update tries again.
    messages.Write("The system has no thread left to watch " + path.WideToAnsi());
}
} // namespace qdDebugSettings::detail
