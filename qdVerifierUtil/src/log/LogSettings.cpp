#include "qdVerifierUtil/src/log/LogSettings.h"

#include "foundation/log/LogMessage.h"
#include "foundation/log/qdvLogFileSink.h"
#include "qdVerifierUtil/src/log/SettingOverrides.h"
#include "qdVerifierUtil/src/log/qdvSupportLog.h"
#include "settings/SettingsObserver.h"

namespace Verifier
{
namespace
{
class LogObserver final : public qdDebugSettings::SettingsObserver
{
public:
    void ApplySupportLog() override { qdvSupportLog::Apply(); }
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
