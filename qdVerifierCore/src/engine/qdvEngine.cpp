#include "qdVerifierCore/src/engine/qdvEngine.h"

#include "foundation/qdException.h"
#include "foundation/qdFinishing.h"
#include "foundation/streams/qdLogger.h"
#include "foundation/streams/qdNullTxtOutputStream.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "qdVerifierUtil/src/log/LogSettings.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
namespace
{
/// Before any member asks for one.
const qdVerifierGlobalData& LoadSettings(const qdVerifierGlobalData& data)
{
    ConnectLogToSettings();
    qdDebugSettings::LoadSettingsOnce();
    return data;
}
} // namespace

qdvEngine::qdvEngine()
    : m_globalData(LoadSettings({this, nullptr})),
      m_logger(misc::MakeAutoPointer<misc::qdLogger>(misc::MakeAutoPointer<misc::qdNullTxtOutputStream>()))
{
    m_parameters.ApplyFloatingPointExceptions();
    SyncTimeTrackedParameters();
}

qdvEngine::~qdvEngine()
{
    while (!m_moveFinishedHandlers.empty())
        (*m_moveFinishedHandlers.extract(m_moveFinishedHandlers.begin()).value()).OnEngineDestroyed();
    misc::FinishOrReport(qdDebugSettings::LoadSettings); // for the next engine, as at a reset
}

qdvWorkpiece& qdvEngine::GetActiveWorkpiece() const
{
    if (!m_workpiece)
        misc::ThrowException("Zorvex: Active workpiece is not initialized!");
    return *m_workpiece;
}
} // namespace Verifier
