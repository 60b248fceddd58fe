#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "qdVerifierCore/src/chunks/ChunkOperations.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/refine/PlanRefinement.h"
#include "qdVerifierCore/src/simulation/qdvMultipleMoveSimulation.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"
#include "qdVerifierUtil/src/qdvInitStockGeometry.h"

/// A finer stock in the background.
namespace Verifier
{
namespace
{
/// Stops a simulation that is of no use any more.
class Interruption : public qdKinetraVerifierProgressHandler
{
public:
    template <class IsWanted>
    explicit Interruption(const IsWanted& isWanted) : m_isWanted(isWanted)
    {
    }

    bool IsAborted() override { return !m_isWanted(); }
    void SetCount(std::int32_t) override {}
    void SetPosition(std::int32_t) override {}
    void SetOperationKind(std::int32_t) override {}

private:
    const std::function<bool()> m_isWanted;
};

StockRefine::Boxes SelectNothingIfEmpty(const StockRefine::Boxes& boxes)
{
    constexpr float kFar = 1e30f;
    return boxes.empty() ? StockRefine::Boxes{{{kFar, kFar, kFar}, {kFar, kFar, kFar}, 0, 0}} : boxes;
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
            CheckCutHistory(operation);
            if (!m_zoom.whole)
                return;
            LeaveZoom();
            if (const auto& notifier = m_refine.GetNotifier())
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
    m_refine.SetLayout(SelectNothingIfEmpty(boxes));
    m_refine.StartAutomatic(delay);
}

void qdvEngine::UpdateAutoRefineLayout(const std::vector<VerifierUtil::RefineBox>& boxes)
{
    m_refine.SetLayout(SelectNothingIfEmpty(boxes));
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
    if (!m_workpiece)
        return nullptr;
    if (m_zoom.whole)
        return refuse("unable to refine in zoom mode");
    qdvExtFieldWorkpiece* const stock = FindExtendedStock();
    if (!stock)
        return refuse("not implemented for 3axis model");
    return stock;
}

/// Called on a thread of its own while the host goes on. It locks the host out only while it looks at the stock and
/// when a part is done; the moves are cut into stocks that nobody else knows.
bool qdvEngine::RefineStock(const StockRefine::Boxes& boxes)
{
    const qdvGlobalDataScope globalData(m_globalData);
    const qdvScopedDurationLog duration("Verifier::qdvEngine::RefineStock");
    std::unique_lock lock(m_callMutex);
    qdvExtFieldWorkpiece* const whole = FindRefinableStock();
    if (!whole)
    {
        m_fineParts.Clear();
        return m_fineParts.HasNews();
    }
    whole->FlushChanges();
    m_fineParts.Update(*whole);
    std::vector<RefineRegion> regions = PlanRefinement(*whole, m_simulationList, boxes);
    std::erase_if(
        regions, [this](const RefineRegion& region) { return m_fineParts.Contains(region.box, region.factor); });
    const qdvSimulationList simulation = m_simulationList.Clone();
    const std::uint64_t moveCount = m_simulationPlayer.GetNextMoveToSimulate();
    const std::uint64_t stockVersion = m_stockVersion;
    const bool isBlock = whole->Is3Ortho();
    const float epsilon = whole->GetEpsilon();
    const float precision = whole->GetPrecision();
    const auto geometry = whole->GetInitialGeometry().Clone();
    lock.unlock();

    const auto isWanted = [&] { return !m_refine.IsInterrupted() && m_stockVersion == stockVersion; };
    Interruption interruption(isWanted);
    const auto countNeeded = std::ranges::count(regions, true, &RefineRegion::isNeeded);
    std::ptrdiff_t done = 0;
    std::ptrdiff_t doneNeeded = 0;
    for (const RefineRegion& region : regions)
    {
        const auto part = misc::MakeAutoPointer<qdvExtFieldWorkpiece>();
        part->Set3Ortho(isBlock);
        part->SetProgressHandler(&interruption);
        part->Initialize(
            *geometry, epsilon, {region.box.min, region.box.max}, precision / static_cast<float>(region.factor), {});
        qdvMultipleMoveSimulation::SimulateAgain(simulation, moveCount, *part, true, false, &interruption);
        part->SetProgressHandler(nullptr);

        lock.lock();
        if (!isWanted())
            throw qdAbortedOperationException();
        if (!simulation.GetEventList().GetItems().empty())
            RemoveMissingChunks(*part, *whole);
        m_fineParts.Add(*whole, {region.box, region.factor, part});
        lock.unlock();
        doneNeeded += region.isNeeded;
        const auto getShare = [](std::ptrdiff_t part, std::ptrdiff_t all)
        { return all == 0 ? 1.0f : static_cast<float>(part) / static_cast<float>(all); };
        const auto all = static_cast<std::ptrdiff_t>(regions.size());
        ++done;
        m_refine.ReportProgress(
            getShare(done, all), getShare(done - doneNeeded, all - countNeeded), getShare(doneNeeded, countNeeded));
    }
    return !regions.empty();
}
} // namespace Verifier
