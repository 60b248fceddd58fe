#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdException.h"
#include "foundation/qdPerformanceTimer.h"
#include "qdVerifierCore/src/chunks/AddMaterialEvent.h"
#include "qdVerifierCore/src/chunks/ChunkOperations.h"
#include "qdVerifierCore/src/engine/RequireNumber.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/persistence/SavedFiles.h"
#include "qdVerifierCore/src/persistence/qdvSerialization.h"
#include "qdVerifierCore/src/refine/PartSimulation.h"
#include "qdVerifierCore/src/refine/RefineGroup.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <optional>
#include <span>
#include <sstream>

/// A finer stock in the background.
namespace Verifier
{
namespace
{
/// For those who look for faults.
void Export(const char* state, const PartSimulation::Stock& part, const std::array<std::int32_t, 3>& place)
{
    const auto& [i, j, k] = place;
    std::ostringstream name;
    name << "refine" << state << "_" << i << "_" << j << "_" << k << ".wp";
    SaveTo(misc::qdstring(name.str()), [&](auto& file) { qdvSerialization::SerializeStock(file, {part, {}}, {}); });
}

/// Empty selects nothing.
StockRefine::Boxes MakeLayout(const char* operation, StockRefine::Boxes boxes)
{
    if (boxes.empty())
        return StockRefine::Orders().layout;
    for (VerifierUtil::RefineBox& box : boxes)
        for (float(*corner)[3] : {&box.minimum, &box.maximum})
            for (float& coordinate : *corner)
                coordinate = RequireBoxCoordinate(operation, coordinate);
    return boxes;
}

/// Which share of the regions is among the first ones that are done.
template <class IsMeant>
float GetShareDone(const std::vector<RefineRegion>& regions, std::size_t doneCount, const IsMeant& isMeant)
{
    const auto count = std::ranges::count_if(regions, isMeant);
    const auto done = std::ranges::count_if(std::span(regions).first(doneCount), isMeant);
    return count == 0 ? 1.0f : static_cast<float>(done) / static_cast<float>(count);
}
} // namespace

void qdvEngine::SetRefineNotifier(const misc::qdAutoPointer<VerifierUtil::RefineNotifier>& notifier)
{
    m_refine.SetNotifier(notifier);
}

void qdvEngine::LeaveZoomToRefine(const char* operation)
{
    Call(
        [&]
        {
            m_simulation.RequireCutHistory(operation);
            if (!m_stock.GetPart())
                return;
            m_stock.LeaveZoom();
            if (const auto notifier = m_refine.GetNotifier())
                notifier->OnRedrawNeeded();
        });
}

void qdvEngine::Refine(const std::vector<VerifierUtil::RefineBox>& boxes)
{
    LeaveZoomToRefine("Refine");
    m_refine.Refine(boxes);
}

void qdvEngine::StartRefine(const std::vector<VerifierUtil::RefineBox>& boxes, int delay)
{
    LeaveZoomToRefine("StartRefine");
    m_refine.Start(boxes, delay);
}

void qdvEngine::StopRefine()
{
    m_refine.Stop();
}

bool qdvEngine::IsAutoRefine() const
{
    return m_refine.IsAutomatic();
}

void qdvEngine::StartAutoRefine(int delay, const std::vector<VerifierUtil::RefineBox>& boxes)
{
    LeaveZoomToRefine("StartAutoRefine");
    m_refine.SetLayout(MakeLayout("StartAutoRefine", boxes));
    m_refine.StartAutomatic(delay);
}

void qdvEngine::UpdateAutoRefineLayout(const std::vector<VerifierUtil::RefineBox>& boxes)
{
    m_refine.SetLayout(MakeLayout("UpdateAutoRefineLayout", boxes));
}

void qdvEngine::StopAutoRefine()
{
    m_refine.StopAutomatic();
}

/// The stock that can be refined now.
qdvExtFieldWorkpiece* qdvEngine::FindRefinableStock() const
{
    const auto refuse = [this](const char* reason) -> qdvExtFieldWorkpiece*
    {
        LogLine() << "StockRefinement(" << m_number << "): " << reason;
        return nullptr;
    };
    if (!m_stock)
        return nullptr;
    if (m_stock.GetPart())
        return refuse("unable to refine in zoom mode");
    qdvExtFieldWorkpiece* const stock = m_stock.FindExtended();
    if (!stock)
        return refuse("not implemented for 3axis model");
    if (m_stock.IsForeign())
        return refuse("refinement is disabled for the current stock");
    if (!m_simulation.IsStockMadeOfMoves())
        return refuse("unable to refine an inverted stock, or what other engines have cut");
    return stock;
}

/// The call that locks the engine may be the one that ends the refinement and waits for that.
void qdvEngine::LockToRefine(std::unique_lock<std::recursive_timed_mutex>& lock) const
{
    constexpr std::chrono::milliseconds kPatience(10);
    while (!lock.try_lock_for(kPatience))
        if (m_refine.IsInterrupted())
            throw qdAbortedOperationException();
}

/// Called on a thread of its own while the host goes on. It locks the host out only while it looks at the stock and
/// when a part is done; the moves are cut into stocks that nobody else knows.
void qdvEngine::RefineStock(const StockRefine::Boxes& boxes)
{
    const qdvGlobalDataScope globalData(m_globalData);
    const qdvScopedDurationLog duration("Verifier::qdvEngine::RefineStock");
    std::unique_lock lock(m_callMutex, std::defer_lock);
    LockToRefine(lock);
    qdvExtFieldWorkpiece* const whole = FindRefinableStock();
    if (!whole)
    {
        m_display.GetFineParts().Clear();
        if (m_display.GetFineParts().HasNews())
            m_refine.ReportNews();
        return;
    }
    whole->FlushChanges();
    m_display.GetFineParts().Update(*whole);
    std::vector<RefineRegion> regions =
        PlanRefinement(*whole, m_simulation.GetList(), boxes, m_display.GetFineParts().Get());
    const PartSimulation simulation(*whole, m_simulation.GetList(), m_simulation.GetPlayer().GetNextMoveToSimulate());
    const std::uint64_t stockVersion = m_stock.GetVersion();
    lock.unlock();
    if (regions.empty())
    {
        LogLine() << "StockRefinement(" << m_number << "): looks fine";
        return;
    }

    const misc::qdPerformanceTimer timer;
    const auto log = [&](const char* result)
    { LogLine() << "StockRefinement(" << m_number << "): " << result << " after " << timer.GetElapsed() << " s"; };
    try
    {
        RefineRegions(regions, simulation, *whole,
            [&] { return !m_refine.IsInterrupted() && m_stock.GetVersion() == stockVersion; });
        log("FINISHED");
    }
    catch (const misc::qdException& exception)
    {
        constexpr std::uint32_t kOutOfMemory = 3325; // others may have taken it
        log("ABORTED");
        if (exception.GetCode() != kOutOfMemory)
            throw;
        LogLine() << "StockRefinement: it seems there is no memory to continue, will try again at another time...";
    }
}

void qdvEngine::RefineRegions(std::vector<RefineRegion>& regions, const PartSimulation& simulation,
    qdvExtFieldWorkpiece& whole, const std::function<bool()>& isWanted)
{
    m_refine.ReportProgress(0, 0, 0);
    std::optional<RefineGroup> group; // of one step
    for (std::size_t i = 0; i < regions.size(); ++i)
    {
        if (i == 0 || regions[i].step != regions[i - 1].step)
        {
            group.reset();
            m_refine.RequestRedraw(); // the last step can be seen while this one goes on
            const std::span rest = std::span(regions).subspan(i);
            const auto count = std::ranges::count(rest, regions[i].step, &RefineRegion::step);
            group.emplace(
                rest.first(count), [&](const RefineRegion& region) { return simulation.EstimateMemory(region); });
        }
        RefinePart(regions[i], *group, simulation, whole, isWanted);
        const auto getShare = [&](const auto& isMeant) { return GetShareDone(regions, i + 1, isMeant); };
        m_refine.ReportProgress(getShare([](const auto&) { return true; }),
            getShare([](const auto& each) { return !each.isNeeded; }), getShare(&RefineRegion::isNeeded));
    }
}

void qdvEngine::RefinePart(const RefineRegion& region, RefineGroup& group, const PartSimulation& simulation,
    qdvExtFieldWorkpiece& whole, const std::function<bool()>& isWanted)
{
    PartSimulation::Stock part;
    PartSimulation::Stock coarsePart;
    group.Run(isWanted,
        [&]
        {
            if (region.factor < 2)
                return; // there is no memory for it
            part = simulation.Run(region, isWanted);
            if (simulation.HasLostChunks())
                coarsePart = simulation.RunCoarse(region.box, isWanted);
        });
    if (!part)
        return;
    bool wasAttached = false;
    {
        std::unique_lock lock(m_callMutex, std::defer_lock);
        LockToRefine(lock);
        if (!isWanted())
            throw qdAbortedOperationException();
        if (qdDebugSettings::GetExportRefined())
        {
            Export("Init", simulation.MakeUncut(region), GetFirstBlock(region.box, whole));
            Export("End", part, GetFirstBlock(region.box, whole));
        }
        if (coarsePart)
            wasAttached = BreakOffChunks(*part, whole, *coarsePart);
        else if (simulation.HasEvents())
            RemoveMissingChunks(*part, whole);
        m_display.GetFineParts().Add(whole, {region.box, region.factor, part});
    }
    m_refine.ReportNews();
    if (wasAttached)
        m_notificationManager.NotifyOnce(qdNotificationManager::RemovedChunksMaybeAttached);
    if (const misc::qdstring warning = qdDebugSettings::GetWarnByRefine(); !warning.empty())
        m_notificationManager.NotifyOnce(0, warning);
    if (qdDebugSettings::GetThrowByRefine())
        throw misc::qdException(0, L"Test exception!");
}
} // namespace Verifier
