#include "qdVerifierUtil/src/log/LogSettings.h"

#include "foundation/log/LogMessage.h"
#include "foundation/log/qdvLogFileSink.h"
#include "foundation/streams/qdFileAccess.h"
#include "qdVerifierUtil/src/log/SettingOverrides.h"
#include "settings/SettingsObserver.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
namespace
{
/// With the setting SupportLog, turns on all logs that a support case needs, and lets them go to the folder that it
/// names.
void TurnOnSupportLog()
{
    const misc::qdstring folder = qdDebugSettings::GetSupportLog();
    if (folder.empty())
        return;
    std::error_code error;
    std::filesystem::create_directories(misc::ToPath(folder), error);
    if (error)
    {
        LogMessage(L"Could not create directory for supportLog=" + folder);
        LogMessage(error.message());
        return;
    }
    LogMessage(L"Created directory for supportLog=" + folder);
    qdDebugSettings::SetValue("LogFilesLocation", folder);
    for (const char* const log : {"ZrbLogEnabled", "NcLogEnabled", "ShowDebugMessages", "LogToFile", "LogDurations"})
        qdDebugSettings::SetValue(log, "1");
}

class LogObserver final : public qdDebugSettings::SettingsObserver
{
public:
    void ApplySupportLog() override { TurnOnSupportLog(); }
    void OpenLogFile(const misc::qdstring& directory) override { qdvLogFileSink::GetInstance().Open(directory); }
    void CloseLogFile() override { qdvLogFileSink::GetInstance().Close(); }
    void ReapplyOverrides() override { SettingOverrides::GetInstance().Reapply(); }
    void LogMessage(const misc::qdstring& message) override { Verifier::LogMessage(message); }
};
} // namespace

void ConnectLogToSettings()
{
    static LogObserver& observer = *new LogObserver; // the settings may be loaded until the process ends
    qdDebugSettings::SetSettingsObserver(&observer);
}
} // namespace Verifier
