/*
 * Simulates boxes of the stock again with a finer grid and gives the results to the display. A run
 * starts in `Refine`, which plans the regions and prepares the simulation under the engine's lock,
 * then releases it. `RefinePart` locks again for each region, first to read material and later to
 * add the finished part, while the simulation between them runs unlocked. Stopping works by
 * exceptions: once the run isn't wanted, `LockEngine` and `GiveWay` throw, and unwinding releases
 * any lock still held.
 */
#include "qdVerifierCore/src/engine/StockRefinement.h"

#include "foundation/ClassicStream.h"
#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdException.h"
#include "foundation/qdPerformanceTimer.h"
#include "qdVerifierCore/src/engine/CallLock.h"
#include "qdVerifierCore/src/engine/CurrentSimulation.h"
#include "qdVerifierCore/src/engine/StockDisplay.h"
#include "qdVerifierCore/src/engine/qdNotificationManager.h"
#include "qdVerifierCore/src/persistence/SavedFiles.h"
#include "qdVerifierCore/src/persistence/qdvSerialization.h"
#include "qdVerifierCore/src/refine/PartSimulation.h"
#include "qdVerifierCore/src/refine/RefineGroup.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdVerifierException.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <optional>
#include <span>
#include <sstream>
#include <thread>

namespace Verifier
{
namespace
{
/// Writes the part into a file, if `ExportRefined` is set.
void Export(const char* state, const PartSimulation::Stock& part, const std::array<std::int32_t, 3>& place)
{
    // The caller checks the setting. For example, the state "Init" at place 1, 2, 0 gives
    // "refineInit_1_2_0.wp".
    const auto& [i, j, k] = place;
    auto name = misc::ClassicStream<std::ostringstream>();
    name << "refine" << state << "_" << i << "_" << j << "_" << k << ".wp";
    SaveTo(misc::qdstring(name.str()), [&](auto& file) { qdvSerialization::SerializeStock(file, {part, {}}); });
}

/// The share of the regions with `isMeant` that are done: these are the first `doneCount` ones.
template <class IsMeant>
float GetShareDone(const std::vector<RefineRegion>& regions, std::size_t doneCount, const IsMeant& isMeant)
{
    // `doneCount` mustn't exceed the number of regions. If three of four regions are meant and the
    // first two are done, both of them meant, the share is 2/3. If none is meant, it is 1, which
    // also avoids dividing by zero.
    const auto count = std::ranges::count_if(regions, isMeant);
    const auto done = std::ranges::count_if(std::span(regions).first(doneCount), isMeant);
    return count == 0 ? 1.0f : static_cast<float>(done) / static_cast<float>(count);
}
} // namespace

// The job given to the schedule captures `this` and uses the other members. They are ready before
// it can run, because `m_schedule` is declared last and so initialised last.
StockRefinement::StockRefinement(const CallLock& engine, const CurrentStock& stock, const CurrentSimulation& simulation,
    StockDisplay& display, qdNotificationManager& notifications)
    : m_engine(engine),
      m_stock(stock),
      m_simulation(simulation),
      m_display(display),
      m_notifications(notifications),
      m_schedule([this](const StockRefine::Boxes& boxes, const IsWanted& isWanted) { Refine(boxes, isWanted); })
{
}

/// The stock, if it can be refined now; else null.
qdvExtFieldWorkpiece* StockRefinement::FindRefinableStock() const
{
    const auto refuse = [this](const char* reason) -> qdvExtFieldWorkpiece*
    {
        LogLine() << "StockRefinement(" << m_engine.GetData().number << "): " << reason;
        return nullptr;
    };
    // Having no stock is refused without a log line, unlike the cases below.
    if (!m_stock)
        return nullptr;
    if (m_stock.GetPart())
        return refuse("unable to refine in zoom mode");
    qdvExtFieldWorkpiece* const stock = m_stock.FindExtended();
    if (!stock)
        return refuse("not implemented for 3axis model");
    if (stock->GetSpindleState().IsOn())
        return refuse("not implemented for turning!");
    if (!m_simulation.CanRepeatParts())
        return refuse("refinement is disabled for the current stock");
    return stock;
}

/// Locks the engine. While it waits for a call to end, it gives up if the refinement isn't wanted any more.
StockRefinement::Lock StockRefinement::LockEngine(const IsWanted& isWanted) const
{
    // Waiting in slices of 10 ms lets a cancelled run notice it soon, even if a call keeps the
    // engine for long.
    constexpr std::chrono::milliseconds kPatience(10);
    Lock lock(m_engine.GetMutex(), std::defer_lock);
    while (!lock.try_lock_for(kPatience))
        if (!isWanted())
            throw qdAbortedOperationException();
    // If the first try succeeds, the loop body never runs, so this is the only check. Throwing
    // here releases the lock that was just taken.
    if (!isWanted())
        throw qdAbortedOperationException();
    return lock;
}

/// Releases the lock for calls that wait for it. Afterwards the refinement may not be wanted any more.
void StockRefinement::GiveWay(Lock& lock, const IsWanted& isWanted) const
{
    constexpr std::chrono::milliseconds kPause(1); // time for a waiting call to get the lock
    if (!isWanted())
        throw qdAbortedOperationException();
    // If nobody waits, the lock is kept, so this can be called often at little cost.
    if (!m_engine.IsAwaited())
        return;
    // The mutex is recursive, so this frees the engine only if the thread holds it once. Other
    // calls may change the stock before the lock is back, so callers must check what they rely on.
    lock.unlock();
    std::this_thread::sleep_for(kPause);
    lock = LockEngine(isWanted);
}

void StockRefinement::Refine(const StockRefine::Boxes& boxes, const IsWanted& isWanted)
{
    const qdvGlobalDataScope globalData(m_engine.GetData());
    const qdvScopedDurationLog duration("Verifier::qdvEngine::RefineStock");
    LogLine() << "StockRefinement(" << m_engine.GetData().number << "): starting...";
    auto lock = LockEngine(isWanted);
    qdvExtFieldWorkpiece* const whole = FindRefinableStock();
    if (!whole)
    {
        FineParts& parts = m_display.GetFineParts();
        // This must be read before `Clear`. A redraw is requested only if parts have really
        // vanished from the picture, and only after the lock is released.
        const bool hasLess = !parts.IsEmpty();
        parts.Clear();
        lock.unlock();
        if (hasLess)
            m_schedule.RequestRedraw();
        return;
    }
    const FineParts& parts = m_display.UpdateFineParts();
    const std::uint64_t stockVersion = m_stock.GetVersion();
    const std::uint64_t moveCount = m_simulation.GetPlayer().GetNextMoveToSimulate();
    // A changed stock counts like a cancelled run, so whatever tests this function stops in both
    // cases.
    const IsWanted isStillWanted = [&] { return isWanted() && m_stock.GetVersion() == stockVersion; };
    // Planning and preparing use the moves before `moveCount`. If it was 500 and is 501 when the
    // lock comes back, the run is given up.
    const auto giveWay = [&]
    {
        GiveWay(lock, isStillWanted);
        if (m_simulation.GetPlayer().GetNextMoveToSimulate() != moveCount)
            throw qdAbortedOperationException();
    };
    std::vector<RefineRegion> regions =
        PlanRefinement(*whole, m_simulation.GetList(), moveCount, boxes, parts, giveWay);
    const PartSimulation simulation(*whole, m_simulation.GetList(), moveCount, giveWay);
    // From here on the host can continue. `RefinePart` uses `whole` only under a new lock, after
    // `LockEngine` has found the version of the stock unchanged.
    lock.unlock();
    if (regions.empty())
    {
        LogLine() << "StockRefinement(" << m_engine.GetData().number << "): looks fine";
        return;
    }

    const misc::qdPerformanceTimer timer;
    const auto log = [&](const char* result)
    {
        LogLine() << "StockRefinement(" << m_engine.GetData().number << "): " << result << " after "
                  << timer.GetElapsed() << " s";
    };
    try
    {
        RefineRegions(regions, simulation, *whole, isStillWanted);
        log("FINISHED");
    }
    catch (const misc::qdException& exception)
    {
        // Running out of memory ends the run without passing the exception on. Parts that were
        // added before it aren't taken back here.
        log("ABORTED");
        if (exception.GetCode() != qdVerifierException::OutOfMemory)
            throw;
        LogLine() << "StockRefinement: it seems there is no memory to continue, will try again at another time...";
    }
}

void StockRefinement::RefineRegions(std::vector<RefineRegion>& regions, const PartSimulation& simulation,
    qdvExtFieldWorkpiece& whole, const IsWanted& isWanted)
{
    m_schedule.ReportProgress(0, 0, 0);
    std::optional<RefineGroup> group; // the regions that are refined in one step
    for (std::size_t i = 0; i < regions.size(); ++i)
    {
        // Regions of the same step must be neighbours: the count covers the whole rest, but the
        // group gets the first ones of it. With steps 1, 1, 2, a group of two starts at index 0
        // and a group of one at index 2. The group refers to the elements of `regions`, so the
        // vector mustn't be resized meanwhile.
        if (i == 0 || regions[i].step != regions[i - 1].step)
        {
            group.reset();
            const std::span rest = std::span(regions).subspan(i);
            const auto count = std::ranges::count(rest, regions[i].step, &RefineRegion::step);
            group.emplace(
                rest.first(count), [&](const RefineRegion& region) { return simulation.EstimateMemory(region); });
        }
        RefinePart(regions[i], *group, simulation, whole, isWanted);
        // The shares are for all regions, the wanted ones and the others. If the first two of four
        // are wanted and both are done, they are 0.5, 1 and 0.
        const auto getShare = [&](const auto& isMeant) { return GetShareDone(regions, i + 1, isMeant); };
        m_schedule.ReportProgress(getShare([](const auto&) { return true; }), getShare(&RefineRegion::isWanted),
            getShare([](const auto& each) { return !each.isWanted; }));
    }
}

void StockRefinement::RefinePart(const RefineRegion& region, RefineGroup& group, const PartSimulation& simulation,
    qdvExtFieldWorkpiece& whole, const IsWanted& isWanted)
{
    // The material is copied under a short lock, because `RemoveLostChunks` needs it later, when
    // the engine isn't locked.
    std::vector<qdvMaterialBoard> material;
    {
        const Lock lock = LockEngine(isWanted);
        material = simulation.ReadMaterial(whole, region.box);
    }
    PartSimulation::Stock part;
    bool wasAttached = false;
    group.Run(isWanted,
        [&]
        {
            // The group got the regions in a form that it can change, so the factor is read only
            // when the group runs this function.
            if (region.factor < 2)
                return; // there isn't enough memory
            part = simulation.Run(region.box, region.factor, isWanted);
            wasAttached = simulation.RemoveLostChunks(*part, region.box, material, isWanted);
        });
    // A region without a part is left as it is, yet the progress counts it as done.
    if (!part)
        return;
    {
        Lock lock = LockEngine(isWanted);
        if (qdDebugSettings::GetExportRefined())
        {
            // Both files get the same place in their names, so the uncut part and the simulated
            // one can be matched.
            const RefineBlocks::Place place = RefineBlocks(whole).FindBlocks(region.box).first;
            Export("Init", simulation.MakeUncut(region.box, region.factor), place);
            Export("End", part, place);
        }
        // The display stops a step when a call waits or the run isn't wanted. `GiveWay` then lets
        // the call in and throws if the stock has changed, so the lock can't be const here.
        m_display.AddFinePart(
            whole, {region.box, region.factor, part, simulation.GetMoveCount()},
            [&] { return m_engine.IsAwaited() || !isWanted(); }, [&] { GiveWay(lock, isWanted); });
    }
    // The lock is released by now, so the host isn't asked to redraw or given warnings while this
    // thread holds the engine.
    m_schedule.RequestRedraw();
    if (wasAttached)
        m_notifications.NotifyOnce(qdNotificationManager::RemovedChunksMaybeAttached);
    if (const misc::qdstring warning = qdDebugSettings::GetWarnByRefine(); !warning.empty())
        m_notifications.NotifyOnce(0, warning);
    if (qdDebugSettings::GetThrowByRefine())
        throw misc::qdException(0, L"Test exception!");
}
} // namespace Verifier
