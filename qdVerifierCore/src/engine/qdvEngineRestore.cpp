#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierUtil/src/interface/qdVerifierException.h"
#include "settings/qdDebugSettings.h"

/// Restore points in memory.
namespace Verifier
{
/// Creates a restore point. It includes the nails of `nails`, or none if they are saved in a file.
misc::qdstring qdvEngine::KeepState(qdvWorkpiece* nails, const misc::qdstring& requestedIdentifier)
{
    PrepareForSave();
    m_simulation.KeepSpindle();
    std::function<void(qdvWorkpiece&)> goOn;
    if (m_stock)
        goOn = [this, tools = qdvMoveSimulation::KeepTools(*m_stock), spindle = m_stock->GetSpindleState(),
                   untold = m_followers.removedVolumes.GetUntold()](qdvWorkpiece& stock)
        {
            tools(stock);
            stock.GetSpindleState() = spindle;
            m_followers.removedVolumes.SetUntold(untold);
        };
    const misc::qdstring identifier = m_simulationRestore.CreateRestorePoint(!m_parameters.GetNoCutHistory(), nails,
        m_stock ? StockForm::Of(*m_stock.GetDefinition()) : StockForm(), requestedIdentifier);
    if (!identifier.empty())
        m_simulationRestore.GetTools(identifier) = std::move(goOn);
    return identifier;
}

void qdvEngine::Restore(const misc::qdstring& identifier)
{
    if (!qdDebugSettings::GetSimulationStateManagement())
        return;
    const auto time = m_simulationRestore.FindTime(identifier);
    const bool hasNails = time && (!m_stock || m_stock->HasRestorePoint(*time));
    if (!time || !(hasNails || m_simulation.CanRepeat()))
        throw qdVerifierException(qdVerifierException::InvalidRestorePoint);
    PrepareForSave();
    CurrentStock::Workpiece stock;
    if (!hasNails) // it was created again since then
    {
        stock = GetStockCreator().Create(
            m_simulationRestore.GetStockForm(identifier), m_stock->GetInitialGeometry(), m_stock->GetEpsilon());
        m_simulation.RepeatToRestorePoint(*stock, *time, m_simulationRestore.GetTools(identifier));
    }
    ReplaceOrEmpty([&] { GoBack(identifier, stock); });
    m_chunks.ReportChanges();
}

/// Takes everything back to a restore point, which must exist. `stock` is as it was there, and takes the place of the
/// present one. If it is null, the present one has the point and goes back itself.
void qdvEngine::GoBack(const misc::qdstring& identifier, const CurrentStock::Workpiece& stock)
{
    const bool hasHistory = !m_parameters.GetNoCutHistory();
    m_simulationRestore.Restore(identifier, hasHistory, stock ? nullptr : m_stock.Get());
    if (stock)
        ReplaceStock(stock);
    if (m_stock)
    {
        if (hasHistory)
            m_simulation.FollowWires(*m_stock);
        m_followers.SetStock(*m_stock);
        m_display.GetFineParts().GoBack(m_simulation.GetPlayer().GetNextMoveToSimulate());
        m_stock.Get()->SetMoveMemory(nullptr); // including delayed cuts
        qdvMoveSimulation::ForgetTools(*m_stock);
        if (const auto& goOn = m_simulationRestore.GetTools(identifier))
            goOn(*m_stock);
        else
        {
            if (hasHistory && !stock)
                m_simulation.RepeatSpindle(*m_stock);
            FollowTools();
        }
        m_simulation.RestoreSpindle(*m_stock);
    }
    m_ncLogger.Restart();
    m_tools.OnOtherTools();
    if (hasHistory)
        m_simulation.RestoreParameters();
    else
        m_simulation.ForgetMoves(); // others have come after these moves
    m_simulation.TakeParameters();
    m_stock.OnChanged();
    if (hasHistory)
        m_chunks.RestoreIds();
    else
        m_chunks.ReadIds();
}
} // namespace Verifier
