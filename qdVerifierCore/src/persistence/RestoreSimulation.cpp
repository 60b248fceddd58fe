/*
 * Plays stored moves, tools, behaviors, parameters and events into a new qdvSimulationList.
 * SimulationBuilder walks through the moves, and ahead of each one ApplyChanges does what is
 * stored for that move index: restore points, then behaviors, parameters and events. Tools have no
 * step of their own; the first behavior for a new tool index makes the tool and appends it. After
 * the last move, Build checks that nothing is left over. A builder is good for one Build, as it
 * uses up its lists and moves the result out.
 */
#include "qdVerifierCore/src/persistence/RestoreSimulation.h"

#include "qdVerifierCore/src/parameters/qdvParameters.h"
#include "qdVerifierCore/src/persistence/StoredSimulationList.h"
#include "qdVerifierCore/src/tooltraces/ToolMaker.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"

namespace Verifier
{
namespace
{
using Behavior = VerifierUtil::qdvToolBehavior;

/// Whether a simulation of so many tools and moves can have these.
bool ArePossible(const std::vector<RepeatedTools>& all, std::uint64_t toolCount, std::uint64_t moveCount)
{
    constexpr std::uint64_t kMostTools = 1 << 27; // a host would set them for minutes
    std::uint64_t repeated = 0;
    std::uint64_t firstMove = 0;
    for (const RepeatedTools& item : all)
    {
        // The items must be in the order of their moves, and each must know how many tools were
        // repeated before it: after an item with count 2 and times 3, earlier has to be 6. The
        // tests divide and subtract instead of multiplying, so huge values can't overflow. With
        // 100 moves, move 10 and step 30, (100 - 10) / 30 = 3 allows 4 times, the last at move
        // 100.
        const auto& [tool, count, move, step, times, earlier] = item;
        if (count == 0 || count > toolCount || tool > toolCount - count || move < firstMove || move > moveCount ||
            times == 0 || times > (kMostTools - repeated) / count ||
            (step > 0 && times - 1 > (moveCount - move) / step) || earlier != repeated)
            return false;
        // Stays within kMostTools thanks to the test above, so the subtraction for the next item
        // can't wrap around.
        repeated += times * count;
        firstMove = move + (times - 1) * step;
    }
    return true;
}

class SimulationBuilder
{
public:
    SimulationBuilder(StoredSimulationList& stored, const ProgressSection::Progress& progress)
        : m_stored(stored),
          m_parameterChanges(stored.parameters.Restore()),
          m_progress(progress, stored.moves.moves.size(), kMoveSteps)
    {
        // Entries with the same move keep the order in which they are inserted, so new tools
        // arrive by rising index, as ApplyBehavior demands. The pointers lead into the stored
        // behaviors, which must stay unchanged while the builder lives.
        for (const auto& [tool, history] : stored.behaviors.tools)
            for (const auto& [moveIndex, behavior] : history.changes)
                m_behaviorChanges.emplace(moveIndex, std::pair(tool, &behavior));
        TakeRepeatedTools();
    }

    qdvSimulationList Build()
    {
        for (const auto& [move] : m_stored.moves.moves)
        {
            ApplyChanges();
            m_simulation.AppendMove(move);
            m_progress.Step();
        }
        // Changes may also be stored for the index behind the last move, which the loop doesn't
        // reach.
        ApplyChanges();
        CheckStored(m_simulation.GetToolList().GetCount() == m_stored.tools.items.size() &&
                    m_parameterChanges.rbegin()->first <= m_simulation.GetMoveList().GetCount() &&
                    m_behaviorChanges.empty() && m_nextEvent == m_stored.events.items.size() &&
                    m_nextRestorePoint == GetRestorePoints().end()); // nothing happens after the last move
        // Restore points have let the list grow only as far as it was at their time; this adds the
        // rest.
        m_simulation.GetRepeatedTools().GrowTo(m_repeatedTools.all, RepeatedToolList::kAll);
        // The ids from the file replace those of the tools only if there is one for each;
        // otherwise the present ones stay.
        if (const std::vector<std::int32_t>& ids = m_repeatedTools.customIds;
            !ids.empty() && ids.size() == m_simulation.GetCustomToolIds().size())
            m_simulation.SetCustomToolIds(ids);
        m_simulation.GetWireMoveStatistics().SetFlags(m_stored.wireMoves);
        return std::move(m_simulation);
    }

private:
    void TakeRepeatedTools()
    {
        std::vector<StoredEvent>& events = m_stored.events.items;
        // Keeps the event beyond pop_back, since repeated points to it and is used afterwards.
        const auto last = events.empty() ? SimulationEventPointer() : events.back().event;
        const auto* const repeated = dynamic_cast<const RepeatedToolsInFile*>(last.Get());
        if (!repeated)
            return;
        // Removed even if its content is refused below, so that it isn't added to the simulation
        // as an ordinary event. The repeated tools are then empty.
        events.pop_back();
        // Other programs may have changed the simulation since, and kept this event.
        if (ArePossible(repeated->value.all, m_stored.tools.items.size(), m_stored.moves.moves.size()))
            m_repeatedTools = repeated->value;
    }

    const std::map<std::int64_t, std::int32_t>& GetRestorePoints() const { return m_stored.moves.restorePoints.points; }

    /// What the host did before the next move.
    void ApplyChanges()
    {
        const std::uint64_t moveIndex = m_simulation.GetMoveList().GetCount();
        const auto hasRestorePoint = [&]
        {
            return m_nextRestorePoint != GetRestorePoints().end() &&
                   static_cast<std::uint64_t>(m_nextRestorePoint->second) == moveIndex;
        };
        // Has to be asked before the loop, which moves past all restore points of this move and
        // makes the answer false.
        const bool hadRestorePoint = hasRestorePoint();
        for (; hasRestorePoint(); ++m_nextRestorePoint)
            BuildRestorePoint(m_nextRestorePoint->first);
        // BuildRestorePoint leaves the behaviors and parameters of its own time. The ones that
        // hold for the next move must come back, even if none of them changes here.
        if (hadRestorePoint)
            ApplyPresentBehaviors(moveIndex);

        const auto behaviors = m_behaviorChanges.equal_range(static_cast<std::int64_t>(moveIndex));
        for (auto change = behaviors.first; change != behaviors.second; ++change)
            ApplyBehavior(change->second.first, *change->second.second);
        // What is left in the map at the end belongs to no move; Build refuses it.
        m_behaviorChanges.erase(behaviors.first, behaviors.second);

        // Takes the last change at or before this move. With changes at 0 and 50 and a restore
        // point at move 30, upper_bound finds 50 and the one before it, 0, is set.
        if (hadRestorePoint || m_parameterChanges.contains(moveIndex))
            if (const auto next = m_parameterChanges.upper_bound(moveIndex); next != m_parameterChanges.begin())
                SetParameters(std::prev(next)->second);

        const std::vector<StoredEvent>& events = m_stored.events.items;
        // Restore points use the same index, so events that they have added don't come twice. An
        // event with an earlier move index than its turn stops this loop for good, and Build finds
        // it left over.
        while (m_nextEvent < events.size() && events[m_nextEvent].moveIndex == moveIndex)
            m_simulation.AddEvent(events[m_nextEvent++].event);
    }

    void SetParameters(const qdvTimeTrackedParameters& parameters)
    {
        CheckAxis(parameters.rotaryAxis);
        m_simulation.SetParameters(parameters);
    }

    /// The state between two changes before the next move.
    void BuildRestorePoint(std::int64_t time)
    {
        // Each list has its own state for the same time. If one lacks it, at() throws.
        const std::int32_t toolCount = m_stored.tools.restorePoints.points.at(time);
        for (std::int32_t tool = 0; tool < toolCount; ++tool)
            ApplyBehavior(tool, m_stored.behaviors.tools.at(tool).restorePoints.points.at(time).lastValue);
        SetParameters(m_stored.parameters.GetParametersAtRestorePoint(time));
        // A total, not an addition: with m_nextEvent at 3 and a count of 5, events 3 and 4 are
        // added.
        const auto eventCount = static_cast<std::size_t>(m_stored.events.restorePoints.points.at(time));
        while (m_nextEvent < eventCount)
        {
            const StoredEvent& event = m_stored.events.items.at(m_nextEvent++);
            CheckStored(event.moveIndex == m_simulation.GetMoveList().GetCount());
            m_simulation.AddEvent(event.event);
        }
        if (const auto repeated = m_repeatedTools.restorePoints.find(time);
            repeated != m_repeatedTools.restorePoints.end())
            m_simulation.GetRepeatedTools().GrowTo(m_repeatedTools.all, repeated->second);
        // Comes last, when tools, behaviors, parameters and events are as they were at that time.
        m_simulation.CreateRestorePoint(time);
    }

    /// A restore point may have had others, even of tools that are new with this move.
    void ApplyPresentBehaviors(std::uint64_t moveIndex)
    {
        const auto toolCount = static_cast<std::int32_t>(m_simulation.GetToolList().GetCount());
        for (std::int32_t tool = 0; tool < toolCount; ++tool)
        {
            const auto& changes = m_stored.behaviors.tools.at(tool).changes;
            const auto next = changes.upper_bound(static_cast<std::int32_t>(moveIndex));
            // A tool that exists by now must have a behavior from this move or an earlier one.
            CheckStored(next != changes.begin());
            const Behavior& behavior = std::prev(next)->second;
            m_simulation.SetToolBehavior(tool, behavior);
            // While the first behavior still holds, the part switches are set again, as the
            // restore point may have made the tool from another behavior.
            if (std::prev(next) == changes.begin())
                ApplyPartSwitches(m_simulation.GetToolList().GetTool(tool), behavior);
        }
    }

    static void ApplyPartSwitches(qdvTool& tool, const Behavior& behavior)
    {
        qdvTool::PartSwitches& switches = tool.GetPartSwitches();
        FindPartSwitches(behavior, switches.moveModes, switches.cuttingPart);
    }

    /// A tool comes with its first behavior.
    void ApplyBehavior(std::int32_t tool, const Behavior& behavior)
    {
        const auto toolCount = static_cast<std::int64_t>(m_simulation.GetToolList().GetCount());
        // An index below the count changes a tool, one equal to it appends the next, and a higher
        // one is refused because it would leave a gap.
        if (tool != toolCount)
        {
            CheckStored(tool >= 0 && tool <= toolCount);
            m_simulation.SetToolBehavior(tool, behavior);
            return;
        }
        CheckStored(static_cast<std::size_t>(tool) < m_stored.tools.items.size());
        const StoredTool& stored = *m_stored.tools.items[tool];
        const auto restored = m_toolMaker.Make(stored.hostTool, tool, stored.customId);
        // The switches are set before the tool is part of the simulation.
        ApplyPartSwitches(*restored, behavior);
        m_simulation.AppendTool(restored, behavior);
    }

    StoredSimulationList& m_stored;
    std::map<std::uint64_t, qdvTimeTrackedParameters> m_parameterChanges;
    std::multimap<std::int64_t, std::pair<std::int32_t, const Behavior*>> m_behaviorChanges; ///< by move, then tool
    ToolMaker m_toolMaker;
    ProgressSection m_progress;
    std::size_t m_nextEvent = 0;
    StoredRepeatedTools m_repeatedTools;
    // Reads m_stored, which therefore has to stay declared above this member.
    std::map<std::int64_t, std::int32_t>::const_iterator m_nextRestorePoint = GetRestorePoints().begin();
    qdvSimulationList m_simulation;
};
} // namespace

qdvSimulationList RestoreSimulation(StoredSimulationList& stored, const ProgressSection::Progress& progress)
{
    return SimulationBuilder(stored, progress).Build();
}
} // namespace Verifier
