#include "qdVerifierUtil/src/log/SettingOverrides.h"

#include "settings/Registry.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
using qdDebugSettings::detail::ToLowerKey;

SettingOverrides& SettingOverrides::GetInstance()
{
    static SettingOverrides& overrides = *new SettingOverrides; // the settings may be loaded until the process ends
    return overrides;
}

void SettingOverrides::Set(const misc::qdstring& name, const misc::qdstring& value)
{
    const std::lock_guard lock(m_mutex); // a load meanwhile would bring the old value back
    qdDebugSettings::SetValue(name, value);
    m_values[ToLowerKey(name.ToUtf8())] = value;
}

void SettingOverrides::Reapply()
{
    const std::lock_guard lock(m_mutex);
    for (const auto& [name, value] : m_values)
        qdDebugSettings::SetValue(name, value);
}

void SettingOverrides::Clear()
{
    {
        const std::lock_guard lock(m_mutex);
        m_values.clear();
    }
    qdDebugSettings::LoadSettings();
}
} // namespace Verifier
