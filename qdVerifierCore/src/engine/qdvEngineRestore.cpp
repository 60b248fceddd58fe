#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/turning/SpindleEvents.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <ranges>

/// Restore points in memory.
namespace Verifier
{
namespace
{
template <class Event>
const IndexedReplayEvent* FindLast(const qdvSimulationList& simulation)
{
    const auto events = simulation.GetEventList().GetItems() | std::views::reverse;
    const auto last = std::ranges::find_if(
        events, [](const IndexedReplayEvent& item) { return dynamic_cast<const Event*>(item.event.Get()) != nullptr; });
    return last == events.end() ? nullptr : &*last;
}

/// Files don't tell how a stock turned at its restore points, but the simulation does.
void RepeatSpindle(const qdvSimulationList& simulation, qdvWorkpiece& stock)
{
    const qdvMoveList& moves = simulation.GetMoveList();
    std::uint64_t end = moves.GetCount();
    if (const auto* const mode = FindLast<SetTurningSpindleModeEvent>(simulation))
        mode->event->Apply({end, simulation, stock, false});
    while (end > 0 && !(moves.GetMoveUnsafe(end - 1).GetState() & qdvToolMove::Touched))
        --end;
    const auto* const reset = FindLast<ResetTurningSpindleModeEvent>(simulation);
    if (end > 0 && moves.GetMoveUnsafe(end - 1).GetState() & qdvToolMove::Turned && !(reset && reset->moveIndex >= end))
        stock.GetSpindleState().OnStockCut(false, true);
}
} // namespace

/// Creates a restore point. It includes the nails of `nails`, or none if they are saved in a file.
misc::qdstring qdvEngine::KeepState(qdvWorkpiece* nails, const misc::qdstring& requestedIdentifier)
{
    PrepareForSave();
    std::function<void(qdvWorkpiece&)> goOn;
    if (m_stock)
        goOn = [tools = qdvMoveSimulation::KeepTools(*m_stock), spindle = m_stock->GetSpindleState()](
                   qdvWorkpiece& stock)
        {
            tools(stock);
            stock.GetSpindleState() = spindle;
        };
    const misc::qdstring identifier =
        m_simulationRestore.CreateRestorePoint(!m_parameters.GetNoCutHistory(), nails, requestedIdentifier);
    if (identifier.empty())
        return identifier;
    m_simulationRestore.GetTools(identifier) = std::move(goOn);
    if (nails)
        m_simulationRestore.GetStockCreation(identifier) = KeepStockCreation(*nails);
    return identifier;
}

/// What the host sets later holds for other stocks.
std::function<CurrentStock::Workpiece()> qdvEngine::KeepStockCreation(const qdvWorkpiece& stock) const
{
    const qdvParameters::LoadedStock made{
        stock.GetWorkspace(), stock.GetRepresentation(), stock.GetRequestedPrecision()};
    return [this, made]
    {
        qdvParameters parameters = m_parameters;
        parameters.m_loadedStock = made;
        parameters.m_constrainBox = {};
        const StockCreator creator(parameters, m_stock.GetProgressHandler());
        return creator.Create(m_stock->GetInitialGeometry(), m_stock->GetEpsilon());
    };
}

void qdvEngine::Restore(const misc::qdstring& identifier)
{
    if (!qdDebugSettings::GetSimulationStateManagement())
        return;
    PrepareForSave();
    const bool hasHistory = !m_parameters.GetNoCutHistory();
    const auto stock = hasHistory ? RepeatForgottenStock(identifier) : CurrentStock::Workpiece();
    const auto restore = [&]
    {
        m_simulationRestore.Restore(identifier, hasHistory, stock ? nullptr : m_stock.Get());
        if (hasHistory && !stock && m_stock && !m_simulationRestore.GetTools(identifier))
            RepeatSpindle(m_simulation.GetList(), *m_stock);
        if (stock || m_stock)
            m_simulation.RestoreSpindle(stock ? *stock : *m_stock);
        if (stock)
            ReplaceStock(stock);
        OnSimulationRestored(identifier);
        m_simulation.TakeParameters();
        m_stock.OnChanged();
        if (hasHistory)
            m_chunks.RestoreIds();
    };
    ReplaceOrEmpty(restore);
    m_chunks.ReportChanges();
}

/// If the stock was created again since the restore point, it doesn't have this point any more. Then its moves are
/// simulated again up to there. Returns null if the stock still has the point.
CurrentStock::Workpiece qdvEngine::RepeatForgottenStock(const misc::qdstring& identifier)
{
    const auto time = m_simulationRestore.FindTime(identifier);
    if (!time || !m_stock || m_stock->HasRestorePoint(*time) || m_simulation.HasForgottenMoves())
        return {};
    const auto& createAsThen = m_simulationRestore.GetStockCreation(identifier);
    const auto stock =
        createAsThen ? createAsThen() : GetStockCreator().Create(m_stock->GetInitialGeometry(), m_stock->GetEpsilon());
    m_simulation.RepeatToRestorePoint(*stock, *time, m_simulationRestore.GetTools(identifier));
    return stock;
}

/// Must be called after the simulation and the stock's nails were restored: updates everything that depends on the
/// moves.
void qdvEngine::OnSimulationRestored(const misc::qdstring& identifier)
{
    if (m_stock)
    {
        m_followers.SetStock(*m_stock);
        m_display.GetFineParts().GoBack(m_simulation.GetPlayer().GetNextMoveToSimulate());
        m_stock.Get()->SetMoveMemory(nullptr); // including delayed cuts
        qdvMoveSimulation::ForgetTools(*m_stock);
        if (const auto& goOn = m_simulationRestore.GetTools(identifier))
            goOn(*m_stock);
        else
            m_simulation.FollowTools(*m_stock);
    }
    m_ncLogger.Restart();
    m_tools.OnOtherTools();
    if (m_parameters.GetNoCutHistory())
        m_simulation.ForgetMoves(); // others have come after these moves
    else
        m_simulation.RestoreParameters();
}
} // namespace Verifier
