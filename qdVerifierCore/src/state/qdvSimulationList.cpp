/*
 * Holds a simulation as lists that belong together: tools, their behaviors and repetitions, moves,
 * events and parameters. Moves refer to tools by index, and the other data is looked up by the
 * index of a move, so whatever deletes or restores moves has to treat these lists alike. Restore
 * points are passed on to all parts under one time. Wire statistics and custom tool ids have no
 * restore points: the former are counted on demand and reset when counted moves disappear, the
 * latter are trimmed when new tools are set.
 */
#include "qdVerifierCore/src/state/qdvSimulationList.h"

#include "foundation/Require.h"
#include "qdVerifierCore/src/state/SimulationEvent.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"

#include <algorithm>

namespace Verifier
{
template <class List, class Function>
void qdvSimulationList::ForEachPart(List& list, const Function& function)
{
    // A part that is missing here would keep its present state when the others go back. `List` is
    // a template parameter so that const lists can be visited too.
    function(list.m_tools);
    function(list.m_toolData.GetToolBehaviors());
    function(list.m_repeatedTools);
    function(list.m_moves);
    function(list.m_events);
    function(list.m_parameters);
}

qdvSimulationList qdvSimulationList::Clone(const std::function<void()>& giveWay) const
{
    // The copied lists still hold the tools and moves of this object, so both are emptied and
    // filled with new ones below. Tools keep their indices, on which the moves depend.
    qdvSimulationList clone = *this;
    clone.RemoveAllRestorePoints();
    clone.m_tools.Clear();
    for (std::uint64_t i = 0; i < m_tools.GetCount(); ++i)
        clone.m_tools.AppendTool(misc::MakeAutoPointer<qdvTool>(m_tools.GetTool(i), static_cast<std::int32_t>(i)));
    clone.m_moves.Clear();
    for (std::uint64_t i = 0; i < m_moves.GetCount(); ++i)
    {
        // Called before each move is copied, so the caller gets a turn during a long clone.
        giveWay();
        const qdvToolMove& move = m_moves.GetMoveUnsafe(i);
        clone.m_moves.AppendMove(
            new qdvToolMove(move.GetTrace(), move.GetParameters(), move.GetState(), move.GetRemovedVolume()));
    }
    return clone;
}

void qdvSimulationList::AppendTool(
    const misc::qdAutoPointer<qdvTool>& tool, const VerifierUtil::qdvToolBehavior& behavior)
{
    misc::Require(tool, "Verifier::qdvSimulationList::AppendTool: Can't append null-pointer to tool-list!");
    m_toolData.PrecomputeNewTool(*tool); // first, as it throws for some tools
    // This and the next step use the number of tools before the new one is appended: it limits the
    // ids that are kept, and it is the index that the new tool will get.
    ForgetLaterCustomToolIds();
    SetToolBehavior(static_cast<std::int32_t>(m_tools.GetCount()), behavior);
    m_tools.AppendTool(tool);
}

void qdvSimulationList::RepeatTools(std::uint64_t count)
{
    ForgetLaterCustomToolIds();
    // The last `count` tools are set again, so there must be at least that many. With 5 tools and
    // a count of 2, the first repeated one is tool 3.
    m_repeatedTools.Add({m_tools.GetCount() - count, count, m_moves.GetCount()});
}

std::int64_t qdvSimulationList::GetToolNumber(const qdvAdditionalMoveParameters& move) const
{
    // The position among all tools in the order they were set, where repeated ones count again.
    // With tools 0, 1, 2 and then 1, 2 repeated, a later move of tool 1 gets 1 + 2 = 3.
    return move.cutToolIndex + static_cast<std::int64_t>(m_repeatedTools.CountTools(move.moveNumber));
}

std::int32_t qdvSimulationList::GetCustomToolId(const qdvAdditionalMoveParameters& move) const
{
    if (HasToolsWithSeveralIds())
        if (const auto number = static_cast<std::uint64_t>(GetToolNumber(move)); number < m_customToolIds.size())
            return m_customToolIds[number];
    return m_tools.GetTool(move.cutToolIndex).GetCustomId();
}

std::vector<std::int32_t> qdvSimulationList::GetCustomToolIds() const
{
    std::vector<std::int32_t> ids;
    for (const std::uint64_t tool : ListSetTools())
        ids.push_back(
            ids.size() < m_customToolIds.size() ? m_customToolIds[ids.size()] : m_tools.GetTool(tool).GetCustomId());
    return ids;
}

void qdvSimulationList::SetCustomToolIds(const std::vector<std::int32_t>& ids)
{
    m_customToolIds = ids;
    // Tries whether the tools alone can reproduce the ids. If tools 0, 1, 1 have 7, 8, 8, they
    // can, and the list stays empty. With 7, 8, 9, tool 1 ends up with 9 and would yield 7, 9, 9,
    // so the list is kept.
    UpdateCustomIdsOfTools();
    m_customToolIds.clear();
    if (GetCustomToolIds() != ids) // the tools can't tell them alone
        m_customToolIds = ids;
}

/// Each gets its last one, which it has when it is set again.
void qdvSimulationList::UpdateCustomIdsOfTools()
{
    if (!HasToolsWithSeveralIds())
        return;
    const std::vector<std::uint64_t> tools = ListSetTools();
    for (std::size_t i = 0; i < std::min(tools.size(), m_customToolIds.size()); ++i)
        m_tools.GetTool(tools[i]).SetCustomId(m_customToolIds[i]);
}

/// Called before other tools come in place of those that were taken back. If the host goes forward to these all the
/// same, equal ones have a single id.
void qdvSimulationList::ForgetLaterCustomToolIds()
{
    // The minimum makes this only ever shorten the list: with 5 ids and 3 tools set at present,
    // the last 2 are dropped.
    m_customToolIds.resize(std::min(m_customToolIds.size(), m_tools.GetCount() + m_repeatedTools.CountTools()));
}

std::vector<std::uint64_t> qdvSimulationList::ListSetTools() const
{
    std::vector<std::uint64_t> tools;
    std::uint64_t next = 0;
    const auto addUpTo = [&](std::uint64_t end)
    {
        while (next < end)
            tools.push_back(next++);
    };
    for (const RepeatedTools& repeated : m_repeatedTools.GetItems())
    {
        // Repeated tools were the newest ones at that time, so all up to them are listed first.
        // With 4 tools and tools 1 and 2 repeated twice, the result is 0, 1, 2, 1, 2, 1, 2, 3.
        addUpTo(repeated.firstTool + repeated.toolCount);
        for (std::uint64_t i = 0; i < repeated.times * repeated.toolCount; ++i)
            tools.push_back(repeated.firstTool + i % repeated.toolCount);
    }
    addUpTo(m_tools.GetCount());
    return tools;
}

void qdvSimulationList::AppendMove(boost::intrusive_ptr<qdvToolMove> move)
{
    // Checked before appending, so a move without a tool doesn't get into the list.
    m_tools.GetToolOfMove(*move); // throws if there is none
    m_moves.AppendMove(std::move(move));
}

qdvListedMove qdvSimulationList::GetMove(std::uint64_t index) const
{
    // The index isn't checked and must be below the number of moves. Behavior and parameters are
    // those that apply at this move, not the newest ones.
    const qdvToolMove& move = m_moves.GetMoveUnsafe(index);
    const qdvTool& tool = m_tools.GetToolOfMove(move);
    return {move, tool, m_toolData.GetToolBehaviors().Get(tool.GetIndex(), index), m_parameters.GetParametersAt(index),
        index};
}

void qdvSimulationList::RememberActiveToolBase(std::uint64_t toolIndex)
{
    // An index equal to the number of tools is accepted. The event doesn't contain the index; it
    // only marks the place between the moves.
    misc::Require(toolIndex <= m_tools.GetCount(), "Verifier::qdvSimulationList::RememberActiveToolBase: "
                                                   "Active tool-base-index is out of range and can't be saved!");
    AddEvent(misc::MakeAutoPointer<ToolChangeEvent>());
}

bool qdvSimulationList::SetParameters(const qdvTimeTrackedParameters& parameters)
{
    return m_parameters.SetParameters(m_moves.GetCount(), parameters);
}

void qdvSimulationList::SetToolBehavior(std::int32_t toolIndex, const VerifierUtil::qdvToolBehavior& behavior)
{
    // Applies from the next move on, so moves already in the list keep the behavior they were made
    // with.
    m_toolData.GetToolBehaviors().SetValue(toolIndex, m_moves.GetCount(), behavior);
}

void qdvSimulationList::DiscardMoves(std::uint64_t count)
{
    m_moves.DiscardMoves(count); // first: if it throws, nothing has changed
    // All data by move index is cut at the same count, or new moves would inherit entries of
    // deleted ones. Tools stay.
    KeepCounted(count);
    m_toolData.GetToolBehaviors().DiscardFrom(count);
    m_repeatedTools.DiscardFrom(count);
    m_events.DiscardFrom(count);
    m_parameters.DiscardFrom(count);
}

void qdvSimulationList::ForgetMoves()
{
    // Fetched before the moves are gone, as this call first counts those still outstanding.
    // `m_countedMoves` is 0 afterwards, so new moves add to the remembered statistics.
    const WireMoveStatistics remembered = GetWireMoveStatistics();
    DiscardMoves(0);
    m_wireMoves = remembered;
    m_repeatedTools.Clear();
    m_customToolIds.clear();
    // Discarding from move 0 would only shift the events to the start, so they are cleared
    // separately.
    m_events.Clear();
}

void qdvSimulationList::ClearTools()
{
    m_tools.Clear();
    m_repeatedTools.Clear();
    // Repetitions and ids refer to tools by position and mean nothing without them.
    m_customToolIds.clear();
    m_toolData.Reset();
}

void qdvSimulationList::Clear()
{
    ClearTools();
    m_moves.Clear();
    m_events.Clear();
    m_parameters.Clear();
    m_wireMoves.Reset();
    m_countedMoves = 0;
}

void qdvSimulationList::CreateRestorePoint(std::int64_t time)
{
    ForEachPart(*this, [&](auto& part) { part.CreateRestorePoint(time); });
}

void qdvSimulationList::Restore(std::int64_t time)
{
    // Tools and moves are restored separately first, because their results tell from which index
    // on they differ from before.
    const std::size_t firstOtherTool = m_tools.Restore(time);
    const std::size_t firstOtherMove = m_moves.Restore(time);
    ForEachPart(*this, [&](auto& part) { part.Restore(time); }); // does nothing more to tools and moves
    for (std::uint64_t i = firstOtherTool; i < m_tools.GetCount(); ++i)
        m_toolData.PrecomputeNewTool(m_tools.GetTool(i)); // there may be data of another tool that had the same index
    // If 10 moves were counted and they differ from index 6 on, the statistics start again; if
    // they differ from 10 on, they remain valid.
    KeepCounted(firstOtherMove);
}

/// Resets the statistics if they contain other moves than the first `count` ones.
void qdvSimulationList::KeepCounted(std::uint64_t count)
{
    if (count >= m_countedMoves)
        return;
    m_wireMoves.Reset();
    m_countedMoves = 0;
}

WireMoveStatistics& qdvSimulationList::GetWireMoveStatistics() const
{
    // Continues where the last call stopped: with 80 of 100 moves counted, it adds 80 to 99. After
    // a move without a wire it stops, as further ones would be ignored.
    for (; m_countedMoves < m_moves.GetCount() && !m_wireMoves.GetFlags().otherMoveSeen; ++m_countedMoves)
    {
        const qdvToolMove& move = m_moves.GetMoveUnsafe(m_countedMoves);
        m_wireMoves.AddMove(move.GetTrace(), m_tools.GetToolOfMove(move));
    }
    return m_wireMoves;
}

void qdvSimulationList::RemoveRestorePoint(std::int64_t time)
{
    ForEachPart(*this, [&](auto& part) { part.RemoveRestorePoint(time); });
}

void qdvSimulationList::RemoveAllRestorePoints()
{
    ForEachPart(*this, [](auto& part) { part.RemoveAllRestorePoints(); });
}

bool qdvSimulationList::HasChangesSinceRestorePoint() const
{
    bool hasChanges = false;
    // Once a part reports a change, the remaining ones aren't asked any more.
    ForEachPart(*this, [&](const auto& part) { hasChanges = hasChanges || part.HasChangesSinceRestorePoint(); });
    return hasChanges;
}
} // namespace Verifier
