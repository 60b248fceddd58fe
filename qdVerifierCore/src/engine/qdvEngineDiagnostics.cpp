#include "foundation/Require.h"
#include "foundation/log/LogMessage.h"
#include "foundation/streams/qdFileAccess.h"
#include "foundation/streams/qdLogger.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"
#include "settings/qdDebugSettings.h"

/// Warnings, the host's logger, the log and the settings.
namespace Verifier
{
misc::qdLogger& qdvEngine::GetLogger() const
{
    misc::Require(m_logger, "Logger is null in qdvEngine");
    return *m_logger;
}

bool qdvEngine::SetDebugIniName(misc::qdstring name)
{
    if (!misc::OpenInputFile(name))
    {
        LogMessage(L"Could not open " + name);
        return false;
    }
    qdDebugSettings::SetIniFileName(name);
    qdDebugSettings::LoadSettings();
    return true;
}

void qdvEngine::SetFloatingPointExceptionsEnabled(bool enable)
{
    m_parameters.m_floatingPointExceptionsRequested = enable;
    m_parameters.ApplyFloatingPointExceptions();
}

/// These do nothing: the engine starts and ends its threads by itself.
void qdvEngine::ActivateThreads(qdThreadHandlerInterface&) {}

void qdvEngine::ActivateThreads() {}

void qdvEngine::SuspendThreads() {}
} // namespace Verifier
