/*
 * Keeps a queue of moves and turns the volumes measured for them into reports. AddMove fills the
 * queue, Report takes moves from its front once they are simulated, and GetRemovedVolumes reads
 * their volumes. Add may be called by several threads, and also for moves that were reported
 * before; such volume is gathered apart and goes into the next report.
 */
#include "qdVerifierCore/src/simulation/qdvRemovedVolumeTracking.h"

#include "foundation/Require.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"

#include <algorithm>
#include <iterator>
#include <ranges>
#include <utility>

namespace Verifier
{
void qdvRemovedVolumeTracking::AddMove(qdvToolMove* move, bool isWanted)
{
    Move& added = m_moves.emplace_back(isWanted);
    if (!isWanted || !move)
        return;
    move->SetRemovedVolume(0);
    added.measured = move;
    // After a step back, move numbers are used again.
    m_firstUntold = std::min(m_firstUntold, move->GetParameters().moveNumber);
}

void qdvRemovedVolumeTracking::StartReport()
{
    m_simulated.clear();
    m_report.clear();
}

void qdvRemovedVolumeTracking::Report(std::uint64_t count)
{
    misc::Require(count <= m_moves.size(), "QD_ASSERT failed (numberOfMoves <= m_totalMovesCount)");
    const auto end = m_moves.begin() + static_cast<std::ptrdiff_t>(count);
    m_simulated.insert(m_simulated.end(), std::move_iterator(m_moves.begin()), std::move_iterator(end));
    m_moves.erase(m_moves.begin(), end);
}

const std::vector<float>& qdvRemovedVolumeTracking::GetRemovedVolumes()
{
    for (const auto& [isWanted, move] : std::exchange(m_simulated, {}))
    {
        const float volume = move ? move->GetRemovedVolume() : 0;
        // The first wanted move gets all of the untold volume, as the exchange leaves 0 for the
        // others.
        m_report.push_back(isWanted ? volume + static_cast<float>(std::exchange(m_untold, 0)) : kNotMeasured);
    }
    // From now on, what is added to moves before this number counts as untold.
    m_firstUntold = FindFirstWaiting();
    m_untold += Settle(m_report);
    return m_report;
}

std::int32_t qdvRemovedVolumeTracking::FindFirstWaiting() const
{
    const auto waiting = std::ranges::find_if(m_moves, [](const Move& move) { return move.measured != nullptr; });
    return waiting != m_moves.end() ? waiting->measured->GetParameters().moveNumber
                                    : static_cast<std::int32_t>(m_simulationList.GetMoveList().GetCount());
}

double qdvRemovedVolumeTracking::Settle(std::vector<float>& volumes)
{
    // Goes from the last move to the first: 5, -1, 3, -4 becomes 3, 0, 0, 0, which has the same
    // sum, and 0 is returned. For 1, -3 both become 0, and -2 is returned.
    double owed = 0;
    for (float& volume : volumes | std::views::reverse)
        if (volume != kNotMeasured)
        {
            owed += volume;
            volume = static_cast<float>(std::max(owed, 0.0));
            owed = std::min(owed, 0.0);
        }
    return owed;
}

void qdvRemovedVolumeTracking::Clear()
{
    m_moves.clear();
    StartReport();
}

void qdvRemovedVolumeTracking::Add(std::int32_t move, double volume)
{
    const qdvMoveList& moves = m_simulationList.GetMoveList();
    if (!moves.FindMove(move) || !moves.GetMoveUnsafe(move).GetParameters().IsVolumeTrackingEnabled())
        return;
    const std::lock_guard lock(m_mutex);
    moves.GetMoveUnsafe(move).AddRemovedVolume(volume);
    if (move < m_firstUntold)
        m_untold += volume;
}
} // namespace Verifier
