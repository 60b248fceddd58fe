/*
 * Keeps the addresses of living listeners in one set and marks them as changed on request.
 */
#include "settings/SettingsListeners.h"

#include "settings/SettingsListener.h"

namespace qdDebugSettings::detail
{
void SettingsListeners::Add(SettingsListener& listener)
{
    const std::lock_guard lock(m_mutex);
    m_listeners.insert(&listener);
}

void SettingsListeners::Remove(SettingsListener& listener)
{
    const std::lock_guard lock(m_mutex);
    m_listeners.erase(&listener);
}

void SettingsListeners::NotifyAll()
{
    // Held over the whole loop, so a listener that is being destroyed waits in Remove and no
    // pointer here dangles.
    const std::lock_guard lock(m_mutex);
    for (SettingsListener* listener : m_listeners)
        listener->NoteChange();
}

SettingsListeners& GetSettingsListeners()
{
    /// Never destroyed: a host may keep engines in objects with static lifetime.
    static auto& listeners = *new SettingsListeners;
    return listeners;
}
} // namespace qdDebugSettings::detail
