#include "qdVerifierCore/src/state/qdvSimulationPlayer.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"

namespace Verifier
{
qdvSimulationPlayer::qdvSimulationPlayer(const qdvSimulationList& simulationList)
    : m_simulationList(simulationList), m_restoreTimes("Verifier::qdvSimulationPlayer")
{
}

void qdvSimulationPlayer::Reset()
{
    m_nextMove = 0;
    m_activeToolBase = 0;
    m_lastToolPositions.clear();
    RemoveAllRestorePoints();
}

void qdvSimulationPlayer::SetNextMoveToSimulate(std::uint64_t moveIndex)
{
    if (moveIndex > m_simulationList.GetMoveList().GetCount())
        misc::ThrowException("Verifier::qdvSimulationPlayer::SetNextMoveToSimulate: "
                             "NextMoveToSimulate-index must not be greater than current vector-size!");
    m_nextMove = moveIndex;
}

bool qdvSimulationPlayer::IsAtEnd() const
{
    return m_nextMove == m_simulationList.GetMoveList().GetCount();
}

void qdvSimulationPlayer::SetActiveToolBase(std::uint64_t toolIndex)
{
    if (toolIndex == m_activeToolBase)
        return;
    if (toolIndex > m_simulationList.GetToolList().GetCount())
        misc::ThrowException("Verifier::qdvSimulationPlayer::SetActiveToolBase: "
                             "Active tool-base-index is out of range and can't be set!");
    m_activeToolBase = toolIndex;
    m_lastToolPositions.clear();
}

auto qdvSimulationPlayer::GetActiveToolPos(std::uint64_t toolIndex) const -> Frame
{
    if (toolIndex >= m_simulationList.GetToolList().GetCount())
        misc::ThrowException("Verifier::qdvSimulationPlayer::GetActiveToolPos: "
                             "Could not get last tool-position! Index is not valid!");
    const bool hasMoved = toolIndex >= m_activeToolBase && toolIndex - m_activeToolBase < m_lastToolPositions.size();
    return hasMoved ? m_lastToolPositions[toolIndex - m_activeToolBase] : Frame();
}

void qdvSimulationPlayer::SetActiveToolPos(std::uint64_t toolIndex, const Frame& position)
{
    if (toolIndex < m_activeToolBase || toolIndex >= m_simulationList.GetToolList().GetCount())
        misc::ThrowException("Verifier::qdvSimulationPlayer::SetActiveToolPos: "
                             "Could not update last tool-position! Index is not valid!");
    const std::uint64_t index = toolIndex - m_activeToolBase;
    if (index >= m_lastToolPositions.size())
        m_lastToolPositions.resize(index + 1);
    m_lastToolPositions[index] = position;
    while (!m_lastToolPositions.empty() && m_lastToolPositions.back() == Frame()) // so equal states have equal files
        m_lastToolPositions.pop_back();
}

void qdvSimulationPlayer::CreateRestorePoint(std::int64_t time)
{
    m_restoreTimes.Create(time);
    m_restorePoints.resize(m_restoreTimes.GetCurrent());
    m_restorePoints.push_back({m_activeToolBase, m_lastToolPositions});
}

void qdvSimulationPlayer::Restore(std::int64_t time)
{
    const std::size_t index = m_restoreTimes.Find(time);
    m_activeToolBase = m_restorePoints[index].activeToolBase;
    m_lastToolPositions = m_restorePoints[index].lastToolPositions;
    m_nextMove = m_simulationList.GetMoveList().GetCount();
    m_restoreTimes.SetCurrent(index);
}

void qdvSimulationPlayer::RemoveRestorePoint(std::int64_t time)
{
    if (const auto removed = m_restoreTimes.Remove(time)) // the later ones go when the next one is made
        m_restorePoints.erase(m_restorePoints.begin() + *removed);
}

auto qdvSimulationPlayer::GetPastRestorePoints() const -> std::map<std::int64_t, RestorePoint>
{
    std::map<std::int64_t, RestorePoint> points;
    for (const std::int64_t time : m_restoreTimes.GetPast())
        points.emplace(time, m_restorePoints[points.size()]);
    return points;
}

void qdvSimulationPlayer::RemoveAllRestorePoints()
{
    m_restoreTimes.Clear();
    m_restorePoints.clear();
}
} // namespace Verifier
