/*
 * Holds the registry of settings, offers them by name and loads them from a file. Operations by
 * name share one lookup, which throws for unknown names. A load hands the current file name to the
 * settings file object, whose passes call back into OnSettingsChanged; there the support log, the
 * log file and the overrides are applied before the change count goes up. The objects at namespace
 * scope depend on their order: the registry first, then the settings that enter themselves in it,
 * then the file that refers to it.
 */
#include "settings/qdDebugSettings.h"

#include "foundation/AtEnd.h"
#include "foundation/files/qdPaths.h"
#include "foundation/log/LogMessage.h"
#include "foundation/log/qdvLogFileSink.h"
#include "foundation/qdException.h"
#include "foundation/streams/qdFileAccess.h"
#include "platform/qdProcess.h"
#include "settings/GetLogFolder.h"
#include "settings/SettingOverrides.h"
#include "settings/SettingsFile.h"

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

RegisteredSettingBase& Find(const misc::qdstring& name, const char* operation)
{
    // Keys are in lower case, so "LogToFile" and "logtofile" find the same setting.
    const auto found = theRegistry.find(ToLowerKey(name.WideToAnsi()));
    if (found == theRegistry.end())
        throw misc::qdException(0, L"qdDebugSettings::detail::" + misc::qdstring(operation) +
                                       L": Cannot find debug setting \"" + name + L"\"");
    return *found->second;
}
} // namespace

#define QD_SETTING(type, name, defaultValue, description)                                                              \
    RegisteredSetting<type> setting##name(#name, defaultValue, description, theRegistry);
// Static, as no getter refers to these: they are reached through the registry alone.
#define QD_SETTING_BY_NAME(type, name, defaultValue, description)                                                      \
    static RegisteredSetting<type> setting##name(#name, defaultValue, description, theRegistry);
#include "settings/qdSettingsTable.inc"
#undef QD_SETTING
#undef QD_SETTING_BY_NAME

namespace
{
SettingsFile theFile(theRegistry, OnSettingsChanged);
std::atomic<std::uint64_t> theChangeCount = 0;
std::mutex theFileNameMutex;
misc::qdstring theFileName = "VerifierEngine.ini";

/// All that other threads may lock while settings load or are read, in their order, so that a process that is forked
/// meanwhile can do the same.
void Hold()
{
    theFile.Hold();
    theFileNameMutex.lock();
    GetOverridesMutex().lock();
    Verifier::qdvLogFileSink::GetInstance().Hold();
    RegisteredSettingBase::Hold();
}

// Unlocks in the reverse order of Hold.
void GoOn()
{
    RegisteredSettingBase::GoOn();
    Verifier::qdvLogFileSink::GetInstance().GoOn();
    GetOverridesMutex().unlock();
    theFileNameMutex.unlock();
    theFile.GoOn();
}

const bool areForksSafe = []
{
    platform::CallAroundForks(Hold, GoOn);
    platform::CallInForks([] { theFile.LoseWatch(); });
    return true;
}();

void InitLogFilesLocation()
{
    const std::filesystem::path program = misc::ToPath(misc::GetExecutablePath());
    // Set as a default, so the settings file can still name another folder. parent_path drops the
    // last slash, so it is added again: /opt/app/host gives /opt/app/.
    qdDebugSettings::SetDefaultValue("LogFilesLocation", program.parent_path().string() + "/");
}

/// With the setting SupportLog, turns on all logs that a support case needs, and lets them go to the folder that it
/// names.
void TurnOnSupportLog()
{
    const misc::qdstring folder = GetSupportLog();
    if (folder.empty())
        return;
    std::error_code error;
    std::filesystem::create_directories(misc::ToPath(folder), error);
    if (error)
    {
        Verifier::LogMessage(L"Could not create directory for supportLog=" + folder);
        Verifier::LogMessage(error.message());
        return;
    }
    Verifier::LogMessage(L"Created directory for supportLog=" + folder);
    // Runs after the file's values are stored, so the folder and the switches below replace what
    // the file says of them.
    qdDebugSettings::SetValue("LogFilesLocation", folder);
    for (const char* const log : {"ZrbLogEnabled", "NcLogEnabled", "ShowDebugMessages", "LogToFile", "LogDurations"})
        qdDebugSettings::SetValue(log, "1");
}

void ApplyLogToFile()
{
    Verifier::qdvLogFileSink& file = Verifier::qdvLogFileSink::GetInstance();
    if (!settingLogToFile.GetValue())
        return file.Close();
    // A log file that can't be opened must not make the load fail, so the exception ends here.
    try
    {
        file.Open(GetLogFolder());
    }
    catch (...)
    {
        if (GetShowDebugMessages())
            Verifier::LogMessage(L"Could not log to file in " + GetLogFilesLocation() + L"!");
    }
}
} // namespace

void OnSettingsChanged()
{
    // Comes first, since it may switch on LogToFile, which ApplyLogToFile reads next.
    TurnOnSupportLog();
    ApplyLogToFile();
    ReapplyOverrides();
    // Counted last, so whoever sees a new count finds the steps above done.
    ++theChangeCount;
}
} // namespace detail

void SetValue(const misc::qdstring& name, const misc::qdstring& value)
{
    detail::Find(name, "SetValue").SetValue(value.WideToAnsi());
}

void SetDefaultValue(const misc::qdstring& name, const misc::qdstring& value)
{
    detail::Find(name, "SetDefaultValue").SetDefaultValue(value.WideToAnsi());
}

misc::qdstring GetValue(const misc::qdstring& name)
{
    return detail::Find(name, "GetValue").GetValueText();
}

misc::qdstring GetDefaultValue(const misc::qdstring& name)
{
    return detail::Find(name, "GetDefaultValue").GetDefaultText();
}

misc::qdstring GetDescription(const misc::qdstring& name)
{
    return detail::Find(name, "GetDescription").GetDescription();
}

std::uint64_t GetChangeCount()
{
    return detail::theChangeCount;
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
    // Walks the registry in the same order as GetSettingNames, so entries at the same place belong
    // together if the three vectors began with equal sizes.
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
    // The name is copied and its lock given back before the pass. Hold locks the file before the
    // name; keeping this lock during ParseIniFile would take the two the other way round and could
    // deadlock with a fork.
    std::unique_lock lock(detail::theFileNameMutex);
    const misc::qdstring fileName = detail::theFileName;
    lock.unlock();
    detail::theFile.ParseIniFile(fileName);

    // What follows the settings exists by now, so at the end of the process the watch stops before that goes.
    static const misc::AtEnd end([] { detail::theFile.StopWatching(); });
}

void LoadSettingsOnce()
{
    static std::once_flag once; // begins anew in a process that is forked meanwhile, where a lock would stay held
    std::call_once(once,
        []
        {
            // Must precede the load, which returns the setting to this default when the file
            // doesn't name it.
            detail::InitLogFilesLocation();
            LoadSettings();
        });
}
} // namespace qdDebugSettings
