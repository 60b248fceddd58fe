#include "qdVerifierCore/src/simulation/qdvRemovedVolumeTracking.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace Verifier
{
namespace
{
/// Lets a move pay what it can of what later ones owe.
void Settle(qdvToolMove& move, double& owed)
{
    move.AddRemovedVolume(owed);
    owed = std::min(move.GetRemovedVolume(), 0.0f);
    if (owed < 0)
        move.SetRemovedVolume(0);
}
} // namespace

void qdvRemovedVolumeTracking::AddMove(bool isOutsideStock, bool isWanted)
{
    Move& added = m_moves.emplace_back(isWanted);
    if (!isWanted || isOutsideStock)
        return;
    const qdvMoveList& moves = m_simulationList.GetMoveList();
    qdvToolMove& move = moves.GetMoveUnsafe(moves.GetCount() - 1);
    move.SetRemovedVolume(0);
    added.measured = &move;
    m_firstUntold = std::min(m_firstUntold, move.GetParameters().moveNumber); // after a step back numbers come again
}

void qdvRemovedVolumeTracking::SetReportCount(std::uint64_t count)
{
    if (count > m_moves.size())
        misc::ThrowException("QD_ASSERT failed (numberOfMoves <= m_totalMovesCount)");
    m_report.clear();
    const auto end = m_moves.begin() + static_cast<std::ptrdiff_t>(count);
    m_simulated.assign(std::move_iterator(m_moves.begin()), std::move_iterator(end));
    m_moves.erase(m_moves.begin(), end);

    // Where ways leave the material, what waited at their ends is taken back late, and so from the moves before.
    double owed = 0;
    std::int32_t first = 0;
    for (auto next = m_simulated.rbegin(); next != m_simulated.rend(); ++next)
        if (qdvToolMove* const move = next->measured.get())
        {
            Settle(*move, owed);
            first = move->GetParameters().moveNumber;
        }
    m_lateVolume += owed;
    while (owed < 0 && first-- > 0)
        if (qdvToolMove& told = m_simulationList.GetMoveList().GetMoveUnsafe(first); told.GetRemovedVolume() > 0)
            Settle(told, owed);
}

const std::vector<float>& qdvRemovedVolumeTracking::GetRemovedVolumes()
{
    for (const auto& [isWanted, move] : std::exchange(m_simulated, {}))
    {
        const float volume = move ? move->GetRemovedVolume() : 0;
        m_report.push_back(isWanted ? volume + static_cast<float>(std::exchange(m_lateVolume, 0)) : kNotMeasured);
        if (move)
            m_firstUntold = move->GetParameters().moveNumber + 1;
    }
    return m_report;
}

void qdvRemovedVolumeTracking::Clear()
{
    m_moves.clear();
    m_simulated.clear();
    m_report.clear();
    m_lateVolume = 0;
}

void qdvRemovedVolumeTracking::Add(std::int32_t move, double volume)
{
    const qdvMoveList& moves = m_simulationList.GetMoveList();
    if (!moves.FindMove(move) || !moves.GetMoveUnsafe(move).GetParameters().IsVolumeTrackingEnabled())
        return;
    const std::lock_guard lock(m_mutex);
    moves.GetMoveUnsafe(move).AddRemovedVolume(volume);
    if (move < m_firstUntold)
        m_lateVolume += volume;
}
} // namespace Verifier
