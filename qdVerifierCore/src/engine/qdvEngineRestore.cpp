#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "settings/qdDebugSettings.h"

/// Restore points in memory.
namespace Verifier
{
misc::qdstring qdvEngine::CreateRestorePoint(const misc::qdstring& requestedIdentifier)
{
    return Call(
        [&]
        {
            PrepareForSave();
            return m_simulationRestore.CreateRestorePoint(
                !m_parameters.GetNoCutHistory(), m_stock.Get(), requestedIdentifier);
        });
}

void qdvEngine::Restore(const misc::qdstring& identifier)
{
    if (!qdDebugSettings::GetSimulationStateManagement())
        return;
    Call(
        [&]
        {
            PrepareForSave();
            m_simulationRestore.Restore(identifier, !m_parameters.GetNoCutHistory(), m_stock.Get());
            if (m_stock)
                qdvMoveSimulation::ForgetTools(*m_stock); // some may be gone
            OnSimulationRestored();
            m_simulation.ApplySpindle();
            m_simulation.TakeParameters();
            m_stock.OnChanged();
            m_chunks.ReportChanges();
        });
}

void qdvEngine::RemoveRestorePoint(const misc::qdstring& identifier)
{
    Call([&] { m_simulationRestore.RemoveRestorePoint(identifier, !m_parameters.GetNoCutHistory(), m_stock.Get()); });
}

void qdvEngine::RemoveAllRestorePoints()
{
    Call([&] { m_simulationRestore.RemoveAllRestorePoints(m_stock.Get()); });
}

/// What the engine knows of the current moves is that of others now.
void qdvEngine::OnSimulationRestored()
{
    m_ncLogger.Restart();
    m_tools.OnOtherTools();
    if (!m_parameters.GetNoCutHistory())
        m_simulation.RestoreParameters();
}
} // namespace Verifier
