#include "foundation/log/LogMessage.h"

#include "foundation/log/LogHistory.h"
#include "foundation/log/qdvLogFileSink.h"
#include "foundation/qdVerifierGlobalData.h"

#include <cstring>
#include <mutex>

namespace Verifier
{
void LogMessage(const misc::qdstring& message, const std::source_location& place)
{
    const misc::qdstring line = misc::qdstring(L"ZORVEX: ") + GetSourceFileName(place.file_name()) + L" (" +
                                misc::ToString(place.line()) + L"):\t " + message;
    LogHistory::GetInstance().Add(line.ToUtf8());
    if (qdvLogFileSink::GetInstance().Write(line))
        return;
    static std::mutex mutex; // a host's stream can't take lines of several threads at once
    const std::lock_guard lock(mutex);
    misc::WriteDebugLine(qdVerifierGlobalData::GetCurrent().debugOutput, line);
}

const char* GetSourceFileName(const char* path)
{
    const char* const separator = std::strrchr(path, '/');
    return separator ? separator + 1 : path;
}
} // namespace Verifier
