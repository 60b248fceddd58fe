#include "settings/SettingOverrides.h"

#include "settings/Registry.h"

#include <map>

namespace qdDebugSettings
{
namespace
{
struct Overrides
{
    std::mutex mutex;
    std::map<std::string, misc::qdstring> values; ///< by the name in small letters
};

Overrides& GetOverrides()
{
    static Overrides& overrides = *new Overrides; // the settings may be loaded until the process ends
    return overrides;
}
} // namespace

void Override(const misc::qdstring& name, const misc::qdstring& value)
{
    auto& [mutex, values] = GetOverrides();
    const std::lock_guard lock(mutex); // a load meanwhile would bring the old value back
    SetValue(name, value);
    values[detail::ToLowerKey(name.ToUtf8())] = value;
}

void ClearOverrides()
{
    {
        auto& [mutex, values] = GetOverrides();
        const std::lock_guard lock(mutex);
        values.clear();
    }
    LoadSettings();
}

std::mutex& detail::GetOverridesMutex()
{
    return GetOverrides().mutex;
}

void detail::ReapplyOverrides()
{
    auto& [mutex, values] = GetOverrides();
    const std::lock_guard lock(mutex);
    for (const auto& [name, value] : values)
        qdDebugSettings::SetValue(name, value);
}
} // namespace qdDebugSettings
