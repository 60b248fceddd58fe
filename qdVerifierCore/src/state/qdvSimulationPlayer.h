#pragma once

#include "qdVerifierCore/src/history/qdvRestoreSteps.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdverifiermath/Frame.h"

#include <cstdint>
#include <map>
#include <set>
#include <vector>

namespace Verifier
{
/// How far a simulation has come: the next move to simulate, which tools are active, and their positions.
///
/// `toolIndex` is an index in the simulation's tool list. All tools from the active tool base to the end of this list
/// are active.
class qdvSimulationPlayer
{
public:
    using Frame = MATH::Frame<float>;

    /// The list must outlive the player.
    explicit qdvSimulationPlayer(const qdvSimulationList& simulationList);

    void Reset();

    std::uint64_t GetNextMoveToSimulate() const { return m_nextMove; }
    void SetNextMoveToSimulate(std::uint64_t moveIndex); ///< the number of moves if all are simulated
    bool IsAtEnd() const;

    std::uint64_t GetActiveToolBase() const { return m_tools.activeToolBase; }
    void SetActiveToolBase(std::uint64_t toolIndex); ///< deletes the positions if the base changes

    /// A tool that hasn't moved yet is upright at the origin.
    Frame GetActiveToolPos(std::uint64_t toolIndex) const;
    void SetActiveToolPos(std::uint64_t toolIndex, const Frame& position);

    /// Sets the position after a move. The tool then counts as moved, even if the move ends at the origin.
    void MoveActiveTool(std::uint64_t toolIndex, const Frame& position);
    bool HasMoved(std::uint64_t toolIndex) const;

    // Restore points, with the same times as in the simulation list. Restore the list first: all of its moves then
    // count as simulated.
    void CreateRestorePoint(std::int64_t time) { m_steps.Create(time, m_tools); }
    bool HasChangesSinceRestorePoint() const { return m_steps.GetChanges() != m_tools; }
    void Restore(std::int64_t time);
    void RemoveRestorePoint(std::int64_t time);
    void RemoveAllRestorePoints() { m_steps.Clear(); }

    struct RestorePoint
    {
        std::uint64_t activeToolBase = 0;
        std::vector<Frame> lastToolPositions;  ///< of the active tools; those at the end may be missing
        std::set<std::uint64_t> toolsAtOrigin; ///< tools that have moved to the origin; not saved in files

        bool operator==(const RestorePoint&) const = default;
    };

    /// The current point and those before it, by time.
    std::map<std::int64_t, RestorePoint> GetPastRestorePoints() const;

private:
    const qdvSimulationList& m_simulationList;
    std::uint64_t m_nextMove = 0;
    RestorePoint m_tools;
    qdvRestoreSteps<RestorePoint> m_steps;
};
} // namespace Verifier
