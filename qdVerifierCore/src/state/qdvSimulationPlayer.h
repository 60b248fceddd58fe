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
/// How far a simulation has come: the next move to cut, the tools that are active now, and where these stand.
///
/// Tools are given by their index in the simulation's tool list; the active ones go from the base to its end.
class qdvSimulationPlayer
{
public:
    using Frame = MATH::Frame<float>;

    /// The list must outlive the player.
    explicit qdvSimulationPlayer(const qdvSimulationList& simulationList);

    void Reset();

    std::uint64_t GetNextMoveToSimulate() const { return m_nextMove; }
    void SetNextMoveToSimulate(std::uint64_t moveIndex); ///< the number of moves when all are simulated
    bool IsAtEnd() const;

    std::uint64_t GetActiveToolBase() const { return m_tools.activeToolBase; }
    void SetActiveToolBase(std::uint64_t toolIndex); ///< another base forgets the positions

    /// Tools that haven't moved yet stand at the origin, upright.
    Frame GetActiveToolPos(std::uint64_t toolIndex) const;
    void SetActiveToolPos(std::uint64_t toolIndex, const Frame& position);

    /// The same by a move, which may lead to the origin.
    void MoveActiveTool(std::uint64_t toolIndex, const Frame& position);
    bool HasMoved(std::uint64_t toolIndex) const;

    // Restore points by time. The simulation list goes back first: all of its moves then count as simulated.
    void CreateRestorePoint(std::int64_t time) { m_steps.Create(time, m_tools); }
    bool HasChangesSinceRestorePoint() const { return m_steps.GetChanges() != m_tools; }
    void Restore(std::int64_t time);
    void RemoveRestorePoint(std::int64_t time);
    void RemoveAllRestorePoints() { m_steps.Clear(); }

    struct RestorePoint
    {
        std::uint64_t activeToolBase = 0;
        std::vector<Frame> lastToolPositions;  ///< from the base on; tools at the end may be missing
        std::set<std::uint64_t> toolsAtOrigin; ///< that have moved there; files don't tell

        bool operator==(const RestorePoint&) const = default;
    };

    /// The current one and those before it, by time.
    std::map<std::int64_t, RestorePoint> GetPastRestorePoints() const;

private:
    const qdvSimulationList& m_simulationList;
    std::uint64_t m_nextMove = 0;
    RestorePoint m_tools;
    qdvRestoreSteps<RestorePoint> m_steps;
};
} // namespace Verifier
