#pragma once

#include "qdVerifierCore/src/state/RepeatedToolList.h"
#include "qdVerifierCore/src/state/WireMoveStatistics.h"
#include "qdVerifierCore/src/state/qdvEventList.h"
#include "qdVerifierCore/src/state/qdvMoveList.h"
#include "qdVerifierCore/src/state/qdvTimeTrackedParameterList.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvToolList.h"

#include <functional>

namespace Verifier
{
/// A move of a simulation, with its tool and the settings that it was made with. Valid until the list changes.
struct qdvListedMove
{
    const qdvToolMove& move;
    const qdvTool& tool;
    const VerifierUtil::qdvToolBehavior& behavior;
    const qdvTimeTrackedParameters& parameters;
    std::uint64_t index;
};

/// Everything that is needed to repeat a simulation: the tools, the moves, and what the host has changed between them.
/// Changes of settings hold from the next move on.
///
/// The list may only be changed while no other thread reads it. Copies share their tools, moves and events.
class qdvSimulationList
{
public:
    /// Returns a copy with its own tools and moves, and without restore points. Before it copies a move, it calls
    /// `giveWay`, during which other moves may be appended to this list.
    qdvSimulationList Clone(const std::function<void()>& giveWay = [] {}) const;

    const qdvToolList& GetToolList() const { return m_tools; }
    const qdvAdditionalToolData& GetAdditionalToolData() const { return m_toolData; }
    qdvAdditionalToolData& GetAdditionalToolData() { return m_toolData; }
    const qdvMoveList& GetMoveList() const { return m_moves; }
    qdvListedMove GetMove(std::uint64_t index) const; ///< the index must exist

    /// The move that a nail names by this number. Null if it isn't in the list, or if the history of cuts isn't kept.
    const qdvToolMove* FindMoveOfNail(std::int64_t number) const
    {
        return m_parameters.GetCurrentParameters().noCutHistory ? nullptr : m_moves.FindMove(number);
    }
    const qdvEventList& GetEventList() const { return m_events; }
    const qdvTimeTrackedParameterList& GetParameterList() const { return m_parameters; }
    WireMoveStatistics& GetWireMoveStatistics() const; ///< updates them first

    /// Records that the host has set the last `count` tools again.
    void RepeatTools(std::uint64_t count);
    const RepeatedToolList& GetRepeatedTools() const { return m_repeatedTools; }
    RepeatedToolList& GetRepeatedTools() { return m_repeatedTools; }

    /// Which of all tools that the host has set has made this move, counted from 0 and with those set again.
    std::int64_t GetToolNumber(const qdvAdditionalMoveParameters& move) const;

    // The host's own numbers of all tools that it has set. A tool that was set again may have several.
    std::int32_t GetCustomToolId(const qdvAdditionalMoveParameters& move) const;
    std::vector<std::int32_t> GetCustomToolIds() const;
    bool HasToolsWithSeveralIds() const { return !m_customToolIds.empty(); }
    void SetCustomToolIds(const std::vector<std::int32_t>& ids); ///< as many as there are
    void UpdateCustomIdsOfTools();                               ///< after `Restore`, but not in a copy

    void AppendTool(const misc::qdAutoPointer<qdvTool>& tool, const VerifierUtil::qdvToolBehavior& behavior);

    /// The move's tool must be in the tool list.
    void AppendMove(boost::intrusive_ptr<qdvToolMove> move);

    /// Records that the active tools begin at this index from the next move on. It may be the number of tools: then
    /// none is active.
    void RememberActiveToolBase(std::uint64_t toolIndex);

    /// Returns whether anything changed.
    bool SetParameters(const qdvTimeTrackedParameters& parameters);
    void SetToolBehavior(std::int32_t toolIndex, const VerifierUtil::qdvToolBehavior& behavior);
    void AddEvent(const misc::qdAutoPointer<SimulationEvent>& event) { m_events.AddEvent(event, m_moves.GetCount()); }

    /// Adds an event before an earlier move.
    void AddEvent(const misc::qdAutoPointer<SimulationEvent>& event, std::uint64_t moveIndex)
    {
        m_events.AddEvent(event, moveIndex);
    }
    void RemoveLastEvent() { m_events.RemoveLast(); }
    void RemoveUnrepeatedEvents() { m_events.RemoveUnrepeated(); }

    /// Deletes all moves except the first `count` ones. What the host has changed after these holds from the next move
    /// on.
    void DiscardMoves(std::uint64_t count);

    /// Deletes all moves and events. The present settings then hold from move 0 on.
    void ForgetMoves();
    void ClearTools(); ///< also deletes what the simulation stores about the tools
    void Clear();

    // Restore points are numbered by a time, which must increase from the current point to a new one.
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
    std::vector<std::uint64_t> ListSetTools() const; ///< for each that the host has set, its index in the tool list
    void ForgetLaterCustomToolIds();

    qdvToolList m_tools;
    qdvAdditionalToolData m_toolData;
    RepeatedToolList m_repeatedTools;
    std::vector<std::int32_t> m_customToolIds; ///< empty if each tool has one; may reach beyond a restored state
    qdvMoveList m_moves;
    qdvEventList m_events;
    qdvTimeTrackedParameterList m_parameters;
    mutable WireMoveStatistics m_wireMoves;
    mutable std::uint64_t m_countedMoves = 0; ///< number of moves in the statistics
};
} // namespace Verifier
