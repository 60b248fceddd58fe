#pragma once

#include <mutex>
#include <set>

namespace qdDebugSettings
{
class SettingsListener;

namespace detail
{
/// The engines of this process.
class SettingsListeners
{
public:
    void Add(SettingsListener& listener);
    void Remove(SettingsListener& listener);
    void NotifyAll();

private:
    std::mutex m_mutex;
    std::set<SettingsListener*> m_listeners;
};

SettingsListeners& GetSettingsListeners();
} // namespace detail
} // namespace qdDebugSettings
