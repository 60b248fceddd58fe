#pragma once

#include <atomic>

namespace qdDebugSettings
{
/// Tells an engine that the settings have changed. A change may come from any thread, in the middle of a host's call,
/// so it is only noted here: the engine asks at the start of its next call and applies the settings then.
class SettingsListener
{
public:
    SettingsListener();
    ~SettingsListener();
    SettingsListener(const SettingsListener&) = delete;
    SettingsListener& operator=(const SettingsListener&) = delete;

    /// Whether the settings have changed since the last call.
    bool TakeChange()
    {
        return m_isChanged.load(std::memory_order_relaxed) && m_isChanged.exchange(false, std::memory_order_acquire);
    }

    void NoteChange() { m_isChanged.store(true, std::memory_order_release); }

private:
    std::atomic<bool> m_isChanged{false};
};
} // namespace qdDebugSettings
