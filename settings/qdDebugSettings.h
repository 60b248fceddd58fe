#pragma once

#include "settings/RegisteredSetting.h"

#include <cstdint>
#include <vector>

/// The engine's tuning and debug switches. Each is read through its own getter, `GetLogDurations()`, and set by its
/// name, in any letter case, from the host or from the settings file. `qdSettingsTable.inc` lists them all.
namespace qdDebugSettings
{
/// The default of float settings that leave the choice to the engine's own parameters.
inline constexpr float kNotSet = 3e38f;

/// The types that the table names.
using Text = misc::qdstring;
using Point3f = cadcam::qdTPoint3d<float>;
using Point3i = cadcam::qdTPoint3d<int>;

#define QD_SETTING(type, name, defaultValue, description)                                                              \
    namespace detail                                                                                                   \
    {                                                                                                                  \
    extern RegisteredSetting<type> setting##name;                                                                      \
    }                                                                                                                  \
    inline type Get##name()                                                                                            \
    {                                                                                                                  \
        return detail::setting##name.GetValue();                                                                       \
    }
#define QD_SETTING_BY_NAME(type, name, defaultValue, description)
#include "settings/qdSettingsTable.inc"
#undef QD_SETTING
#undef QD_SETTING_BY_NAME

/// Sets a value until the settings file is loaded again. Like all operations by name, it throws a `misc::qdException`
/// when there is no such setting, and when the text is no value of its type.
void SetValue(const misc::qdstring& name, const misc::qdstring& value);

/// Sets a default: it holds while neither the settings file nor `SetValue` gives a value.
void SetDefaultValue(const misc::qdstring& name, const misc::qdstring& value);

misc::qdstring GetValue(const misc::qdstring& name);
misc::qdstring GetDefaultValue(const misc::qdstring& name);
misc::qdstring GetDescription(const misc::qdstring& name);

/// Another one after each change, which may come from any thread, in the middle of a host's call. Who does more with a
/// setting than to read it asks between two calls.
std::uint64_t GetChangeCount();

/// Appends the names of all settings, sorted without regard to letter case.
void GetSettingNames(std::vector<misc::qdstring>& names);

/// Appends name, value and description of all settings, in the same order.
void GetSettings(
    std::vector<misc::qdstring>& names, std::vector<misc::qdstring>& values, std::vector<misc::qdstring>& descriptions);

/// Names the settings file for the loads to come. It is looked for beside the host's executable, then in the current
/// directory.
void SetIniFileName(const misc::qdstring& fileName);

/// Loads the settings file: what it doesn't name returns to its default. A bad file is reported, never thrown.
void LoadSettings();

/// Loads the settings file unless this process has done so before.
void LoadSettingsOnce();
} // namespace qdDebugSettings
