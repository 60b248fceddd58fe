#include "foundation/log/LogMessage.h"

#include "foundation/log/LogHistory.h"
#include "foundation/log/qdvLogFileSink.h"
#include "foundation/qdVerifierGlobalData.h"
#include "platform/qdProcess.h"

#include <cstring>
#include <mutex>

namespace Verifier
{
namespace
{
/// Guards the debug outputs of all engines, and the hosts' streams behind them while a line is written. A stream that
/// shows the line may have the engine draw, which logs again.
struct OutputMutex : std::recursive_mutex
{
};
} // namespace

void LogMessage(const misc::qdstring& message, const std::source_location& place)
{
    const misc::qdstring line = misc::qdstring(L"ZORVEX: ") + GetSourceFileName(place.file_name()) + L" (" +
                                misc::ToString(place.line()) + L"):\t " + message;
    LogHistory::GetInstance().Add(line.ToUtf8());
    if (qdvLogFileSink::GetInstance().Write(line))
        return;
    const std::lock_guard lock(platform::GetOfProcess<OutputMutex>());
    misc::WriteDebugLine(qdVerifierGlobalData::GetCurrent().debugOutput, line);
}

void SetDebugOutput(qdVerifierGlobalData& engine, std::wostream* output)
{
    const std::lock_guard lock(platform::GetOfProcess<OutputMutex>());
    engine.debugOutput = output;
}

const char* GetSourceFileName(const char* path)
{
    const char* const separator = std::strrchr(path, '/');
    return separator ? separator + 1 : path;
}
} // namespace Verifier
