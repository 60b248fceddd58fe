/*
 * Turns one folder setting into several others: creates the folder, and only then points the log
 * files there and switches the logs on.
 */
#include "qdVerifierUtil/src/log/qdvSupportLog.h"

#include "foundation/log/LogMessage.h"
#include "foundation/streams/qdFileAccess.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
void qdvSupportLog::Apply()
{
    const misc::qdstring folder = qdDebugSettings::GetSupportLog();
    if (folder.empty())
        return;

    std::error_code error;
    // A folder that already exists is no error here. If it can't be made, the settings below stay
    // as they were.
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
} // namespace Verifier
