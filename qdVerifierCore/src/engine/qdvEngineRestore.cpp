#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "settings/qdDebugSettings.h"

/// Restore points in memory.
namespace Verifier
{
/// As a restore point, also of the nails of a stock unless a file has them.
misc::qdstring qdvEngine::KeepState(qdvWorkpiece* nails, const misc::qdstring& requestedIdentifier)
{
    PrepareForSave();
    auto tools = m_stock ? qdvMoveSimulation::KeepTools(*m_stock) : nullptr;
    const misc::qdstring identifier =
        m_simulationRestore.CreateRestorePoint(!m_parameters.GetNoCutHistory(), nails, requestedIdentifier);
    if (!identifier.empty())
        m_simulationRestore.GetTools(identifier) = std::move(tools);
    return identifier;
}

void qdvEngine::Restore(const misc::qdstring& identifier)
{
    if (!qdDebugSettings::GetSimulationStateManagement())
        return;
    PrepareForSave();
    const bool hasHistory = !m_parameters.GetNoCutHistory();
    const auto stock = hasHistory ? RepeatForgottenStock(identifier) : CurrentStock::Workpiece();
    m_simulationRestore.Restore(identifier, hasHistory, stock ? nullptr : m_stock.Get());
    if (stock || m_stock)
        m_simulation.RestoreSpindle(stock ? *stock : *m_stock);
    if (stock)
        ReplaceStock(stock);
    OnSimulationRestored(identifier);
    m_simulation.ApplySpindle();
    m_simulation.TakeParameters();
    m_stock.OnChanged();
    if (hasHistory)
        m_chunks.RestoreIds();
    m_chunks.ReportChanges();
}

/// A stock that was made anew since the restore point doesn't know it: its moves make it once more. Null for others.
CurrentStock::Workpiece qdvEngine::RepeatForgottenStock(const misc::qdstring& identifier)
{
    const auto time = m_simulationRestore.FindTime(identifier);
    if (!time || !m_stock || m_stock->HasRestorePoint(*time) || m_simulation.HasForgottenMoves())
        return {};
    const auto stock = GetStockCreator().Create(m_stock->GetInitialGeometry(), m_stock->GetEpsilon());
    m_simulation.RepeatToRestorePoint(*stock, *time, m_simulationRestore.GetTools(identifier));
    return stock;
}

/// What the engine knows of the current moves is that of others now, and the stock has the nails to them.
void qdvEngine::OnSimulationRestored(const misc::qdstring& identifier)
{
    if (m_stock)
    {
        m_followers.SetStock(*m_stock);
        m_display.GetFineParts().GoBack(m_simulation.GetPlayer().GetNextMoveToSimulate());
        m_stock.Get()->SetMoveMemory(nullptr); // with what waits
        qdvMoveSimulation::ForgetTools(*m_stock);
        if (const auto& goOn = m_simulationRestore.GetTools(identifier))
            goOn(*m_stock);
        else
            m_simulation.FollowTools(*m_stock);
    }
    m_ncLogger.Restart();
    m_tools.OnOtherTools();
    if (m_parameters.GetNoCutHistory())
        m_simulation.ForgetMoves(); // which others have followed
    else
        m_simulation.RestoreParameters();
}
} // namespace Verifier
