/*
 * Builds and destroys the engine, and passes on news about the stock. Construction loads the debug
 * settings first, and destruction loads them again for the next engine. `OnStockEvent` decides
 * which stored results an event makes outdated, from a mere warning to telling the chunks, the
 * gouge and excess data, the collision checker and the display.
 */
#include "qdVerifierCore/src/engine/qdvEngine.h"

#include "foundation/qdFinishing.h"
#include "foundation/streams/qdLogger.h"
#include "foundation/streams/qdNullTxtOutputStream.h"
#include "qdVerifierCore/src/intersection/qdvMoveIntersection.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "qdVerifierUtil/src/interface/qdvResettable.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvBenchmark.h"
#include "settings/qdDebugSettings.h"

#include <atomic>

namespace Verifier
{
namespace
{
/// Loads the settings before any member reads one.
const qdVerifierGlobalData& LoadSettings(const qdVerifierGlobalData& data)
{
    qdDebugSettings::LoadSettingsOnce();
    return data;
}

// It is never decreased, so engines get the numbers 0, 1, 2 and so on, even after others are
// destroyed.
std::atomic<std::int32_t> theEngineCount = 0;

/// Tells objects of the host that the engine is destroyed. They remove themselves from the set.
template <class Object>
void TellAllThatEngineGoes(std::set<Object*>& objects)
{
    while (!objects.empty())
        misc::FinishOrReport([&] { objects.extract(objects.begin()).value()->OnEngineDestroyed(); });
}
} // namespace

// The callback reaches `m_simulation` through `this`, so it mustn't be called before that member
// is constructed.
qdvEngine::qdvEngine()
    : m_lock(LoadSettings({this, nullptr, theEngineCount++}), m_parameters, [this] { m_simulation.ApplySpindle(); }),
      m_logger(misc::MakeAutoPointer<misc::qdLogger>(misc::MakeAutoPointer<misc::qdNullTxtOutputStream>()))
{
    LogLine() << "Creating Verifier number " << m_lock.GetData().number;
    m_parameters.ApplyFloatingPointExceptions();
    m_simulation.TakeParameters();
}

qdvEngine::~qdvEngine()
{
    const qdvGlobalDataScope globalData(m_lock.GetData());
    misc::FinishOrReport(
        []
        {
            qdvBenchmark::PrintProfile();
            qdvBenchmark::ResetProfile();
        });
    if (qdDebugSettings::GetDebugFlushing())
        qdvMoveIntersection::LogFinishedWays();
    LogLine() << "Destroying Verifier number " << m_lock.GetData().number;
    misc::FinishOrReport([this] { ExportStockOnReset(); });
    // Reads the settings again for the next engine, as a reset does.
    misc::FinishOrReport(qdDebugSettings::LoadSettings);
}

void qdvEngine::TakeLeave()
{
    m_refinement.GetSchedule().End();
    TellAllThatEngineGoes(m_resettables);
    TellAllThatEngineGoes(m_moveFinishedHandlers);
}

std::unique_lock<std::recursive_timed_mutex> qdvEngine::TryToHold() const
{
    constexpr std::chrono::milliseconds kPatience(20); // longer than most calls
    // Within a call of this engine, the result is a lock without a mutex. Otherwise the wait may
    // end without success, so the caller must check whether the lock is owned.
    if (qdVerifierGlobalData::GetCurrent().engine == this)
        return {};
    return std::unique_lock(m_lock.GetMutex(), kPatience);
}

/// Tells all objects that store something about the stock that it has changed.
void qdvEngine::OnStockEvent(CurrentStock::Event event)
{
    if (event == CurrentStock::Event::OtherShown)
    {
        m_view.zoomBox = {};
        m_display.OnOtherStock();
        return;
    }
    if (event == CurrentStock::Event::ChunksRenumbered)
    {
        m_meshCollisionChecker.OnStockChanged(true);
        // Renumbering matters to the picture only while colours show the chunks.
        if (m_colors.ShowChunks())
            m_display.ChangeLook();
        return;
    }
    if (event == CurrentStock::Event::CutEarly)
    {
        m_notificationManager.Notify(qdNotificationManager::CollisionsMaybeNotReported);
        return;
    }
    m_chunks.OnStockChanged();
    m_gougeExcess.OnStockChanged();
    // The checker gets true for removed material, as for renumbered chunks above, and false for
    // other events that get here.
    m_meshCollisionChecker.OnStockChanged(event == CurrentStock::Event::MaterialRemoved);
    m_display.OnStockChanged();
}
} // namespace Verifier
