#include "settings/qdDebugSettings.h"

#include "foundation/files/qdPaths.h"
#include "foundation/streams/qdFileAccess.h"
#include "settings/GetLogFolder.h"
#include "settings/SettingsFile.h"
#include "settings/SettingsListeners.h"
#include "settings/SettingsObserver.h"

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

namespace
{
std::atomic<SettingsObserver*> theObserver = nullptr;

SettingsFile theFile(theRegistry, OnSettingsChanged);
std::mutex theFileNameMutex;
misc::qdstring theFileName = "VerifierEngine.ini";

void InitLogFilesLocation()
{
    const std::filesystem::path program = misc::ToPath(misc::GetExecutablePath());
    qdDebugSettings::SetDefaultValue("LogFilesLocation", program.parent_path().string() + "/");
}

void ApplyLogToFile(SettingsObserver& observer)
{
    if (!settingLogToFile.GetValue())
    {
        observer.CloseLogFile();
        return;
    }
    try
    {
        observer.OpenLogFile(GetLogFolder());
    }
    catch (...)
    {
        if (GetShowDebugMessages())
            observer.LogMessage(L"Could not log to file in " + GetLogFilesLocation() + L"!");
    }
}
} // namespace

void OnSettingsChanged()
{
    if (SettingsObserver* const observer = theObserver)
    {
        observer->ApplySupportLog();
        ApplyLogToFile(*observer);
        observer->ReapplyOverrides();
    }
    GetSettingsListeners().NotifyAll();
}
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

void SetIniFileName(const misc::qdstring& fileName)
{
    const std::lock_guard lock(detail::theFileNameMutex);
    detail::theFileName = fileName;
}

void LoadSettings()
{
    std::unique_lock lock(detail::theFileNameMutex);
    const misc::qdstring fileName = detail::theFileName;
    lock.unlock();
    detail::theFile.ParseIniFile(fileName);

    // What the observer uses exists by now, so at the end of the process the watch stops before that goes.
    static const struct WatchEnd
    {
        ~WatchEnd() { detail::theFile.StopWatching(); }
    } watchEnd;
}

void LoadSettingsOnce()
{
    static std::mutex mutex;
    static bool isLoaded = false;
    const std::lock_guard lock(mutex);
    if (isLoaded)
        return;
    isLoaded = true;
    detail::InitLogFilesLocation();
    LoadSettings();
}

void SetSettingsObserver(SettingsObserver* observer)
{
    detail::theObserver = observer;
}
} // namespace qdDebugSettings
