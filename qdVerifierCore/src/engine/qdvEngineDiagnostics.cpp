#include "foundation/log/LogMessage.h"
#include "foundation/qdException.h"
#include "foundation/streams/qdFileAccess.h"
#include "foundation/streams/qdLogger.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"
#include "settings/qdDebugSettings.h"

/// What connects the engine to the host's eyes: warnings, traces, the log and the settings.
namespace Verifier
{
void qdvEngine::SetNotificationHandler(const misc::qdAutoPointer<VerifierUtil::NotificationHandler>& handler)
{
    m_notificationManager.SetHandler(handler);
}

const misc::qdAutoPointer<VerifierUtil::NotificationHandler>& qdvEngine::GetNotificationHandler() const
{
    return m_notificationManager.GetHandler();
}

misc::qdLogger& qdvEngine::GetLogger() const
{
    if (!m_logger)
        misc::ThrowException("Logger is null in qdvEngine");
    return *m_logger;
}

bool qdvEngine::SetDebugIniName(misc::qdstring name)
{
    return Call(
        [&]
        {
            if (!misc::OpenInputFile(name))
            {
                LogMessage(L"Could not open " + name);
                return false;
            }
            qdDebugSettings::SetIniFileName(name);
            qdDebugSettings::LoadSettings();
            return true;
        });
}

void qdvEngine::SetDebugIniSetting(const misc::qdstring& name, const misc::qdstring& value)
{
    qdDebugSettings::SetDefaultValue(name, value);
}

misc::qdstring qdvEngine::GetDebugIniSetting(const misc::qdstring& name)
{
    return qdDebugSettings::GetValue(name);
}

void qdvEngine::LogCustomMessage(const misc::qdstring& message)
{
    Look([&] { LogMessage(message); });
}

void qdvEngine::SetFloatingPointExceptionsEnabled(bool enable)
{
    m_parameters.m_floatingPointExceptionsRequested = enable;
    m_parameters.ApplyFloatingPointExceptions();
}

void qdvEngine::SetMaxMemoryLoad(float load)
{
    qdvRuntime::SetMaxMemoryLoad(load);
}

float qdvEngine::GetMaxMemoryLoad() const
{
    return qdvRuntime::GetMaxMemoryLoad();
}

/// The engine's threads come and go with their work, whatever the host does with its own.
void qdvEngine::ActivateThreads(qdThreadHandlerInterface&) {}

void qdvEngine::ActivateThreads() {}

void qdvEngine::SuspendThreads() {}

void qdvEngine::SetDebugOutputStream(std::wostream& stream)
{
    SetDebugOutput(m_lock.GetData(), &stream);
}

void qdvEngine::SetDefaultDebugOutputStream(std::wostream& stream)
{
    SetDebugOutput(qdVerifierGlobalData::GetDefault(), &stream);
}

void qdvEngine::ResetDefaultDebugOutputStream()
{
    SetDebugOutput(qdVerifierGlobalData::GetDefault(), nullptr);
}
} // namespace Verifier
