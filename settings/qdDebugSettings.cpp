#include "settings/qdDebugSettings.h"

#include "foundation/qdNotBuiltYet.h"

#include <cfloat>
#include <climits>

namespace qdDebugSettings
{
namespace detail
{
namespace
{
/// Stands before the settings, which enter themselves here while the library loads.
Registry theRegistry;
} // namespace

#define QD_SETTING(type, name, defaultValue, description)                                                              \
    RegisteredSetting<type> setting##name(#name, defaultValue, description, theRegistry);
#define QD_SETTING_BY_NAME(type, name, defaultValue, description)                                                      \
    static RegisteredSetting<type> setting##name(#name, defaultValue, description, theRegistry);
#include "settings/qdSettingsTable.inc"
#undef QD_SETTING
#undef QD_SETTING_BY_NAME
} // namespace detail

void SetValue(const misc::qdstring& name, const misc::qdstring& value)
{
    detail::SetValue(name, value, detail::theRegistry);
}

void SetDefaultValue(const misc::qdstring& name, const misc::qdstring& value)
{
    detail::SetDefaultValue(name, value, detail::theRegistry);
}

misc::qdstring GetValue(const misc::qdstring& name)
{
    return detail::GetValue(name, detail::theRegistry);
}

misc::qdstring GetDefaultValue(const misc::qdstring& name)
{
    return detail::GetDefaultValue(name, detail::theRegistry);
}

misc::qdstring GetDescription(const misc::qdstring& name)
{
    return detail::GetDescription(name, detail::theRegistry);
}

void GetSettingNames(std::vector<misc::qdstring>& names)
{
    names.reserve(names.size() + detail::theRegistry.size());
    for (const auto& [key, setting] : detail::theRegistry)
        names.emplace_back(setting->GetName());
}

void GetSettings(
    std::vector<misc::qdstring>& names, std::vector<misc::qdstring>& values, std::vector<misc::qdstring>& descriptions)
{
    GetSettingNames(names);
    for (auto* texts : {&values, &descriptions})
        texts->reserve(texts->size() + detail::theRegistry.size());
    for (const auto& [key, setting] : detail::theRegistry)
    {
        values.emplace_back(setting->GetValueText());
        descriptions.emplace_back(setting->GetDescription());
    }
}
} // namespace qdDebugSettings
