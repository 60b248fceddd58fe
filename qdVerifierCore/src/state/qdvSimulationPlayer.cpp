/*
 * Tracks how far a simulation has been played: the next move, the base of the active tools, and a
 * position for each tool that has left the origin. Indices are checked against the simulation list
 * when they are set, and positions are stored relative to the base, so a new base empties them.
 * Restore points save the tool state but not the next move, which is taken from the list's move
 * count after a restore.
 */
#include "qdVerifierCore/src/state/qdvSimulationPlayer.h"

#include "foundation/qdException.h"

#include <utility>

namespace Verifier
{
qdvSimulationPlayer::qdvSimulationPlayer(const qdvSimulationList& simulationList)
    : m_simulationList(simulationList), m_steps("Verifier::qdvSimulationPlayer")
{
}

void qdvSimulationPlayer::Reset()
{
    m_nextMove = 0;
    m_tools = {};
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
    if (toolIndex == m_tools.activeToolBase)
        return;
    if (toolIndex > m_simulationList.GetToolList().GetCount())
        misc::ThrowException("Verifier::qdvSimulationPlayer::SetActiveToolBase: "
                             "Active tool-base-index is out of range and can't be set!");
    m_tools.activeToolBase = toolIndex;
    // Entry 0 belongs to the tool at the base, so old entries would be read as positions of other
    // tools.
    m_tools.lastToolPositions.clear();
    m_tools.toolsAtOrigin.clear();
}

auto qdvSimulationPlayer::GetActiveToolPos(std::uint64_t toolIndex) const -> Frame
{
    if (toolIndex >= m_simulationList.GetToolList().GetCount())
        misc::ThrowException("Verifier::qdvSimulationPlayer::GetActiveToolPos: "
                             "Could not get last tool-position! Index is not valid!");
    // An entry that is absent means the origin, and so does a tool below the base.
    const auto& [base, positions, unused] = m_tools;
    return toolIndex >= base && toolIndex - base < positions.size() ? positions[toolIndex - base] : Frame();
}

void qdvSimulationPlayer::SetActiveToolPos(std::uint64_t toolIndex, const Frame& position)
{
    auto& [base, positions, toolsAtOrigin] = m_tools;
    if (toolIndex < base || toolIndex >= m_simulationList.GetToolList().GetCount())
        misc::ThrowException("Verifier::qdvSimulationPlayer::SetActiveToolPos: "
                             "Could not update last tool-position! Index is not valid!");
    const std::uint64_t index = toolIndex - base;
    if (index >= positions.size())
        positions.resize(index + 1);
    positions[index] = position;
    // With base 2 and tools 2 and 4 away from the origin, setting tool 4 to `Frame()` also drops
    // the entry of tool 3 and leaves one.
    while (!positions.empty() && positions.back() == Frame()) // so that equal states are saved as equal files
        positions.pop_back();
    toolsAtOrigin.erase(toolIndex);
}

// The insertion must come second, because `SetActiveToolPos` removes the tool from
// `toolsAtOrigin`.
void qdvSimulationPlayer::MoveActiveTool(std::uint64_t toolIndex, const Frame& position)
{
    SetActiveToolPos(toolIndex, position);
    if (position == Frame())
        m_tools.toolsAtOrigin.insert(toolIndex);
}

bool qdvSimulationPlayer::HasMoved(std::uint64_t toolIndex) const
{
    return m_tools.toolsAtOrigin.contains(toolIndex) || GetActiveToolPos(toolIndex) != Frame();
}

void qdvSimulationPlayer::Restore(std::int64_t time)
{
    m_steps.Restore(time, [this](RestorePoint& other) { std::swap(m_tools, other); });
    // Makes the restored state the reference, so that `HasChangesSinceRestorePoint` returns false
    // afterwards.
    m_steps.GetChanges() = m_tools;
    m_nextMove = m_simulationList.GetMoveList().GetCount();
}

void qdvSimulationPlayer::RemoveRestorePoint(std::int64_t time)
{
    // Two neighbouring steps become one, which keeps the state of the earlier.
    m_steps.Remove(time, [](RestorePoint earlier, const RestorePoint&) { return earlier; });
}

auto qdvSimulationPlayer::GetPastRestorePoints() const -> std::map<std::int64_t, RestorePoint>
{
    std::map<std::int64_t, RestorePoint> points;
    // `points.size()` is read before the insertion, so it is the index of the current time: 0 for
    // the first, then 1.
    for (const std::int64_t time : m_steps.GetTimes().GetPast())
        points.emplace(time, m_steps.GetStepAfter(points.size()));
    return points;
}
} // namespace Verifier
