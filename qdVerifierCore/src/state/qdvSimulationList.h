#pragma once

#include "qdVerifierCore/src/state/WireMoveStatistics.h"
#include "qdVerifierCore/src/state/qdvEventList.h"
#include "qdVerifierCore/src/state/qdvMoveList.h"
#include "qdVerifierCore/src/state/qdvTimeTrackedParameterList.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvToolList.h"

#include <functional>

namespace Verifier
{
/// A move of a simulation with all that held for it. It stays good until the list changes.
struct qdvListedMove
{
    const qdvToolMove& move;
    const qdvTool& tool;
    const VerifierUtil::qdvToolBehavior& behavior;
    const qdvTimeTrackedParameters& parameters;
    std::uint64_t index;
};

/// All that the engine knows of a simulation apart from the stock: tools, moves, and what the host changed between
/// them. Every change holds from the next move on.
///
/// The host's thread changes the list while nobody else reads it. Copies share tools, moves and events.
class qdvSimulationList
{
public:
    /// With tools and moves of its own, and without restore points. It calls `giveWay` before each move, which may let
    /// others add some.
    qdvSimulationList Clone(const std::function<void()>& giveWay = [] {}) const;

    const qdvToolList& GetToolList() const { return m_tools; }
    const qdvAdditionalToolData& GetAdditionalToolData() const { return m_toolData; }
    qdvAdditionalToolData& GetAdditionalToolData() { return m_toolData; }
    const qdvMoveList& GetMoveList() const { return m_moves; }
    qdvListedMove GetMove(std::uint64_t index) const; ///< which must be there

    /// The move that has this number on nails; null if it isn't in the list. Without a history of cuts nails name none.
    const qdvToolMove* FindMoveOfNail(std::int64_t number) const
    {
        return m_parameters.GetCurrentParameters().noCutHistory ? nullptr : m_moves.FindMove(number);
    }
    const qdvEventList& GetEventList() const { return m_events; }
    const qdvTimeTrackedParameterList& GetParameterList() const { return m_parameters; }
    WireMoveStatistics& GetWireMoveStatistics() const; ///< looks at the moves that are new since the last question

    void AppendTool(const misc::qdAutoPointer<qdvTool>& tool, const VerifierUtil::qdvToolBehavior& behavior);

    /// The cut tool of the parameters must be in the tool list.
    void AppendMove(boost::intrusive_ptr<qdvToolMove> move);

    /// Records that other tools are active from the next move on; the index may equal the number of tools.
    void RememberActiveToolBase(std::uint64_t toolIndex);

    /// Returns whether anything changed.
    bool SetParameters(const qdvTimeTrackedParameters& parameters);
    void SetToolBehavior(std::int32_t toolIndex, const VerifierUtil::qdvToolBehavior& behavior);
    void AddEvent(const misc::qdAutoPointer<SimulationEvent>& event) { m_events.AddEvent(event, m_moves.GetCount()); }

    /// The same for an event that happens before a move that is there already.
    void AddEvent(const misc::qdAutoPointer<SimulationEvent>& event, std::uint64_t moveIndex)
    {
        m_events.AddEvent(event, moveIndex);
    }
    void RemoveLastEvent() { m_events.RemoveLast(); }
    void RemoveUnrepeatedEvents() { m_events.RemoveUnrepeated(); }

    /// Keeps the first moves; what the host changed after them holds for the next move.
    void DiscardMoves(std::uint64_t count);

    /// For a simulation without history: no move or event stays, and what holds now does so from move 0 on.
    void ForgetMoves();
    void ClearTools(); ///< with all data and behaviors
    void Clear();

    // Restore points by time; every new one is later than the last one that was made or restored.
    void CreateRestorePoint(std::int64_t time);
    void Restore(std::int64_t time);
    void RemoveRestorePoint(std::int64_t time);
    void RemoveAllRestorePoints();
    bool HasChangesSinceRestorePoint() const;

private:
    /// Calls the function for everything that has restore points.
    template <class List, class Function>
    static void ForEachPart(List& list, const Function& function);

    void KeepCounted(std::uint64_t count);

    qdvToolList m_tools;
    qdvAdditionalToolData m_toolData;
    qdvMoveList m_moves;
    qdvEventList m_events;
    qdvTimeTrackedParameterList m_parameters;
    mutable WireMoveStatistics m_wireMoves;
    mutable std::uint64_t m_countedMoves = 0; ///< in the statistics, which end with the first move without a wire
};
} // namespace Verifier
