/*
 * Turns a simulation into lists that a file can hold and builds a simulation anew from them.
 * Saving copies the present state into a StoredSimulationList, then steps a copy of the simulation
 * back to record how long the lists were at each restore point. Loading returns a maker that waits
 * for the player, drops restore points that the parts don't share, and lets a SimulationBuilder
 * repeat the host's operations move by move. The player's progress is stored here too; it is
 * checked against the finished simulation before it is restored.
 */
#include "qdVerifierCore/src/persistence/StoredSimulation.h"

#include "qdVerifierCore/src/parameters/qdvParameters.h"
#include "qdVerifierCore/src/persistence/StoredBehaviorMap.h"
#include "qdVerifierCore/src/persistence/StoredLists.h"
#include "qdVerifierCore/src/persistence/StoredParameterList.h"
#include "qdVerifierCore/src/tooltraces/ToolMaker.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"

#include <ranges>

namespace Verifier
{
namespace
{
using Behavior = VerifierUtil::qdvToolBehavior;
using Parameters = qdvTimeTrackedParameters;

struct StoredWireMoves
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        // The flag that came last stands first in the file. Before version 2 it isn't there and
        // keeps its initial value.
        SerializeAll(archive, When(version >= 2, flags.smallCircleDetected), flags.stronglyTilted, flags.alwaysVertical,
            flags.otherMoveSeen, flags.wireMoveSeen);
    }

    WireMoveStatistics::Flags flags;
};

/// The parts of a simulation in the order of the file.
struct StoredSimulationList
{
    StoredSimulationList() = default;
    // Takes the present state only. AddRestorePoints adds the past and needs the lists that are
    // filled here.
    explicit StoredSimulationList(const qdvSimulationList& simulation)
        : parameters(simulation.GetParameterList()), wireMoves{simulation.GetWireMoveStatistics().GetFlags()}
    {
        const qdvMoveList& moveList = simulation.GetMoveList();
        for (std::uint64_t i = 0; i < moveList.GetCount(); ++i)
            moves.moves.push_back({&moveList.GetMoveUnsafe(i)});
        for (std::uint64_t i = 0; i < simulation.GetToolList().GetCount(); ++i)
            tools.items.push_back(misc::MakeAutoPointer<StoredTool>(simulation.GetToolList().GetTool(i)));
        for (const IndexedReplayEvent& event : simulation.GetEventList().GetItems())
            events.items.push_back({event.moveIndex, event.event});
        // Repeated tools travel as one more event behind all others, with the move count as its
        // index. TakeRepeatedTools looks for it in the last place only. The member shares the
        // object with the event, so AddRestorePoint can still add to it.
        if (const auto repeated = simulation.GetRepeatedTools().GetItems(); !repeated.empty())
        {
            repeatedTools =
                misc::MakeAutoPointer<RepeatedToolsInFile>(StoredRepeatedTools{{repeated.begin(), repeated.end()}, {}});
            events.items.push_back({moveList.GetCount(), repeatedTools});
        }
        // The index in the histories is the tool's number. A tool without changes gets no entry in
        // the map.
        const auto& histories = simulation.GetAdditionalToolData().GetToolBehaviors().GetAll();
        for (std::size_t tool = 0; tool < histories.size(); ++tool)
            for (const auto& [moveIndex, behavior] : histories[tool])
                behaviors.tools[tool].changes.emplace(static_cast<std::int32_t>(moveIndex), behavior);
    }

    /// Steps back through all past restore points.
    void AddRestorePoints(const qdvSimulationList& present)
    {
        const auto past = present.GetMoveList().GetPastRestoreTimes();
        // Going back happens on a copy, as the present simulation is still needed for the
        // comparisons. The newest time comes first because each step starts from the state that
        // the one before has left.
        qdvSimulationList simulation = present;
        for (const std::int64_t time : std::vector(past.rbegin(), past.rend()))
        {
            simulation.Restore(time);
            if (IsBeginning(simulation, present))
                AddRestorePoint(time, simulation);
        }
    }

    /// Whether nothing of it was taken back later; files can't tell of that. Lists that share an item share all before.
    static bool IsBeginning(const qdvSimulationList& then, const qdvSimulationList& now)
    {
        // An empty list is a beginning of any other. Otherwise the last item must be the very same
        // object at the same index: with 5 moves then and 8 now, the fifth of both is compared. If
        // it was taken back and another appended, the addresses differ and the point is left out.
        const auto isBeginning = [](std::uint64_t count, std::uint64_t laterCount, const auto& isSame)
        { return count == 0 || (count <= laterCount && isSame(count - 1)); };
        const auto events = then.GetEventList().GetItems();
        const auto laterEvents = now.GetEventList().GetItems();
        return isBeginning(then.GetMoveList().GetCount(), now.GetMoveList().GetCount(),
                   [&](auto last)
                   { return &then.GetMoveList().GetMoveUnsafe(last) == &now.GetMoveList().GetMoveUnsafe(last); }) &&
               isBeginning(then.GetToolList().GetCount(), now.GetToolList().GetCount(),
                   [&](auto last) { return &then.GetToolList().GetTool(last) == &now.GetToolList().GetTool(last); }) &&
               isBeginning(events.size(), laterEvents.size(),
                   [&](auto last) { return events[last].event == laterEvents[last].event; }) &&
               now.GetRepeatedTools().HasGrownFrom(then.GetRepeatedTools());
    }

    void AddRestorePoint(std::int64_t time, const qdvSimulationList& then)
    {
        const std::uint64_t moveCount = then.GetMoveList().GetCount();
        moves.restorePoints.Add(time, static_cast<std::int32_t>(moveCount));
        tools.restorePoints.Add(time, static_cast<std::int32_t>(then.GetToolList().GetCount()));
        events.restorePoints.Add(time, static_cast<std::int32_t>(then.GetEventList().GetItems().size()));
        if (repeatedTools)
            repeatedTools->value.restorePoints.emplace(time, then.GetRepeatedTools().CountTools());
        parameters.AddRestorePoint(time, moveCount, then.GetParameterList().GetCurrentParameters());
        // A point keeps the number of changes, the move of the last one and its value. Changes at
        // moves 0 and 4 give 2, 4 and the behavior from move 4.
        const auto& histories = then.GetAdditionalToolData().GetToolBehaviors().GetAll();
        for (std::size_t tool = 0; tool < histories.size(); ++tool)
            if (const auto& changes = histories[tool]; !changes.empty())
                behaviors.tools[tool].restorePoints.Add(
                    time, {changes.size(), static_cast<std::int32_t>(changes.back().first), changes.back().second});
    }

    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        // This order is the file format. Version 0 has no parameters between the behaviors and the
        // wire moves, so the ones loaded earlier take their place.
        SerializeAll(archive, moves, tools, events, behaviors);
        if (version >= 1)
            archive& parameters;
        else if constexpr (Archive::is_loading::value)
            TakePresentParameters(archive);
        archive& wireMoves;
    }

    void TakePresentParameters(const misc::qdBIBoostArchive& archive)
    {
        if (const auto* const present = static_cast<const qdVerifierBIArchive&>(archive).presentParameters)
            parameters.current = *present;
    }

    /// Leaves out the restore points that not all parts know, and later ones than the present.
    void KeepRestorePoints(const StoredPlayer& player, std::int64_t currentTime)
    {
        // The points of the moves decide which ones are built; the other parts are only looked up
        // by time. BuildRestorePoint uses at() for that, which throws on an absent time, so a
        // point that one part lacks must go here. Surplus times in the other parts do no harm.
        std::erase_if(moves.restorePoints.points,
            [&](const auto& point)
            {
                const std::int64_t time = point.first;
                const auto toolCount = tools.restorePoints.points.find(time);
                return time > currentTime || toolCount == tools.restorePoints.points.end() ||
                       !events.restorePoints.points.contains(time) || !parameters.HasRestorePoint(time) ||
                       !behaviors.HasRestorePoint(time, toolCount->second) || !player.restorePoints.contains(time);
            });
    }

    /// The oldest files don't tell how every tool behaves. Such a tool comes when it or a later one is needed.
    void AddMissingBehaviors()
    {
        // Tools are appended in the order of their numbers, so a tool must be there once a later
        // one is needed. Take 10 moves and three tools without behaviors, first used at move 6, at
        // move 4 and not at all: firstMoves is 6, 4, 10. Going down from the last tool, they get
        // their behaviors at 10, 4 and 4, so tool 0 comes at move 4 although its first use is move
        // 6.
        auto lastMove = static_cast<std::int32_t>(moves.moves.size());
        std::vector<std::int32_t> firstMoves(tools.items.size(), lastMove);
        // Runs backwards so that the earliest use of a tool is what remains. Moves with a tool
        // index beyond the list are passed over.
        for (std::int32_t i = lastMove - 1; i >= 0; --i)
            if (const std::uint64_t tool = moves.moves[i].move->GetParameters().cutToolIndex; tool < firstMoves.size())
                firstMoves[tool] = i;
        for (auto tool = static_cast<std::int32_t>(tools.items.size()) - 1; tool >= 0; --tool)
        {
            lastMove = std::min(lastMove, firstMoves[tool]);
            auto& changes = behaviors.tools[tool].changes;
            // A first change that comes too late is repeated at the earlier move; a tool with no
            // change at all gets a default behavior.
            if (changes.empty() || changes.begin()->first > lastMove)
                changes.emplace(lastMove, changes.empty() ? Behavior() : changes.begin()->second);
            // A tool that comes even earlier than needed pulls the ones before it along.
            lastMove = std::min(lastMove, changes.begin()->first);
        }
    }

    StoredMoveList moves;
    StoredToolList tools;
    StoredEventList events;
    misc::qdAutoPointer<RepeatedToolsInFile> repeatedTools; ///< among the events, if there are any
    StoredBehaviorMap behaviors;
    StoredParameterList parameters;
    StoredWireMoves wireMoves;
};

/// A tool of the oldest files, with its last position.
struct OldToolEntry
{
    auto GetFields() { return std::tie(tool, position); }

    misc::qdAutoPointer<StoredTool> tool;
    MATH::Frame<float> position;
};

/// Positions were kept for all tools once.
void KeepActiveTools(std::uint64_t activeToolBase, std::vector<MATH::Frame<float>>& positions)
{
    // With a base of 1 and three positions, those of tools 1 and 2 remain. The limit keeps the
    // range valid when the base is larger than the list.
    positions.erase(positions.begin(), positions.begin() + std::min<std::uint64_t>(activeToolBase, positions.size()));
}

/// Whether a simulation of so many tools and moves can have these.
bool ArePossible(const std::vector<RepeatedTools>& all, std::uint64_t toolCount, std::uint64_t moveCount)
{
    constexpr std::uint64_t kMostTools = 1 << 27; // a host would set them for minutes
    std::uint64_t repeated = 0;
    std::uint64_t firstMove = 0;
    for (const RepeatedTools& item : all)
    {
        const auto& [tool, count, move, step, times, earlier] = item;
        // The order of the conditions protects the arithmetic: count is known to be neither 0 nor
        // above toolCount before it is subtracted or divided by, and dividing the remaining tools
        // avoids a product that could overflow. With 100 moves, a start at 10 and a step of 20,
        // five times pass because 4 is not above 90 / 20, and the last lies at 90; a sixth would
        // lie at 110.
        if (count == 0 || count > toolCount || tool > toolCount - count || move < firstMove || move > moveCount ||
            times == 0 || times > (kMostTools - repeated) / count ||
            (step > 0 && times - 1 > (moveCount - move) / step) || earlier != repeated)
            return false;
        repeated += times * count;
        // The next item may not start before the last repetition of this one.
        firstMove = move + (times - 1) * step;
    }
    return true;
}

/// Lets everything happen again in its order, so that damaged data meets the checks of every operation.
class SimulationBuilder
{
public:
    explicit SimulationBuilder(StoredSimulationList& stored, const ProgressSection::Progress& progress = {})
        : m_stored(stored),
          m_parameterChanges(stored.parameters.Restore()),
          m_progress(progress, stored.moves.moves.size(), kMoveSteps)
    {
        // Entries for one move keep the order in which they are inserted, so lower tools come
        // first, as ApplyBehavior needs for new ones. The pointers lead into the stored list,
        // whose behaviors must therefore stay unchanged until Build is done.
        for (const auto& [tool, history] : stored.behaviors.tools)
            for (const auto& [moveIndex, behavior] : history.changes)
                m_behaviorChanges.emplace(moveIndex, std::pair(tool, &behavior));
        TakeRepeatedTools();
    }

    // Works once, because the simulation is moved out at the end. Changes are applied before each
    // move and once more behind the last, where the host may have done something too.
    qdvSimulationList Build()
    {
        for (const auto& [move] : m_stored.moves.moves)
        {
            ApplyChanges();
            m_simulation.AppendMove(move);
            m_progress.Step();
        }
        ApplyChanges();
        // Whatever is left over names a move that doesn't exist or stands out of order, so the
        // file is rejected. All tools must have come by now as well.
        CheckStored(m_simulation.GetToolList().GetCount() == m_stored.tools.items.size() &&
                    m_parameterChanges.rbegin()->first <= m_simulation.GetMoveList().GetCount() &&
                    m_behaviorChanges.empty() && m_nextEvent == m_stored.events.items.size() &&
                    m_nextRestorePoint == GetRestorePoints().end()); // nothing happens after the last move
        // Restore points have let the repeated tools grow only as far as they were then; this
        // brings in the rest.
        m_simulation.GetRepeatedTools().GrowTo(m_repeatedTools.all, RepeatedToolList::kAll);
        // Comes after the moves, so that the flags from the file are the ones that stand.
        m_simulation.GetWireMoveStatistics().SetFlags(m_stored.wireMoves.flags);
        return std::move(m_simulation);
    }

private:
    void TakeRepeatedTools()
    {
        std::vector<StoredEvent>& events = m_stored.events.items;
        // Without events this is a null pointer, the cast gives null too, and nothing is taken.
        const auto last = events.empty() ? SimulationEventPointer() : events.back().event;
        const auto* const repeated = dynamic_cast<const RepeatedToolsInFile*>(last.Get());
        if (!repeated)
            return;
        // Removed even if its content is refused below, since it isn't an event of the host. The
        // handle in last still refers to the object, so it can be read after this.
        events.pop_back();
        // Other programs may have changed the simulation since, and kept this event.
        if (ArePossible(repeated->value.all, m_stored.tools.items.size(), m_stored.moves.moves.size()))
            m_repeatedTools = repeated->value;
    }

    const std::map<std::int64_t, std::int32_t>& GetRestorePoints() const { return m_stored.moves.restorePoints.points; }

    /// What the host did before the next move.
    void ApplyChanges()
    {
        // The number of moves so far is the index of the next one, and all stored changes are
        // matched against it.
        const std::uint64_t moveIndex = m_simulation.GetMoveList().GetCount();
        const auto hasRestorePoint = [&]
        {
            return m_nextRestorePoint != GetRestorePoints().end() &&
                   static_cast<std::uint64_t>(m_nextRestorePoint->second) == moveIndex;
        };
        // Noted before the loop, which moves on to the next point. Several points can have the
        // same move count: with 3, 3 and 5, two are built before move 3.
        const bool hadRestorePoint = hasRestorePoint();
        for (; hasRestorePoint(); ++m_nextRestorePoint)
            BuildRestorePoint(m_nextRestorePoint->first);
        // A restore point has left its own behaviors in the simulation, so the present ones must
        // be set again before the changes of this move.
        if (hadRestorePoint)
            ApplyPresentBehaviors(moveIndex);

        const auto behaviors = m_behaviorChanges.equal_range(static_cast<std::int64_t>(moveIndex));
        for (auto change = behaviors.first; change != behaviors.second; ++change)
            ApplyBehavior(change->second.first, *change->second.second);
        m_behaviorChanges.erase(behaviors.first, behaviors.second);

        // Takes the last change at or before this move. With changes at 0 and 10, move 10 gets the
        // second; a restore point at move 7 brings back the first. Other moves need no call, as
        // the parameters still hold.
        if (hadRestorePoint || m_parameterChanges.contains(moveIndex))
            if (const auto next = m_parameterChanges.upper_bound(moveIndex); next != m_parameterChanges.begin())
                m_simulation.SetParameters(std::prev(next)->second);

        const std::vector<StoredEvent>& events = m_stored.events.items;
        // Stops at the first event of another move. One that stands out of order is never passed,
        // and the check at the end of Build then fails.
        while (m_nextEvent < events.size() && events[m_nextEvent].moveIndex == moveIndex)
            m_simulation.AddEvent(events[m_nextEvent++].event);
    }

    /// The state between two changes before the next move.
    void BuildRestorePoint(std::int64_t time)
    {
        const std::int32_t toolCount = m_stored.tools.restorePoints.points.at(time);
        // Rising numbers let ApplyBehavior append the tools that are new at this point. The
        // behavior is the one that was valid then, which the list of changes may no longer have.
        for (std::int32_t tool = 0; tool < toolCount; ++tool)
            ApplyBehavior(tool, m_stored.behaviors.tools.at(tool).restorePoints.points.at(time).lastValue);
        m_simulation.SetParameters(m_stored.parameters.GetParametersAtRestorePoint(time));
        const auto eventCount = static_cast<std::size_t>(m_stored.events.restorePoints.points.at(time));
        // Adds the events that the point already had, leaving later ones of the same move to
        // ApplyChanges. An event for another move means that the counts don't fit together.
        while (m_nextEvent < eventCount)
        {
            const StoredEvent& event = m_stored.events.items.at(m_nextEvent++);
            CheckStored(event.moveIndex == m_simulation.GetMoveList().GetCount());
            m_simulation.AddEvent(event.event);
        }
        if (const auto repeated = m_repeatedTools.restorePoints.find(time);
            repeated != m_repeatedTools.restorePoints.end())
            m_simulation.GetRepeatedTools().GrowTo(m_repeatedTools.all, repeated->second);
        // Comes last, when the tools, parameters and events are as they were at that time.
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
            // Without a change at or before this move there is no present behavior, and stepping
            // back from the first entry would leave the map.
            CheckStored(next != changes.begin());
            const Behavior& behavior = std::prev(next)->second;
            m_simulation.SetToolBehavior(tool, behavior);
            // The restore point may have made the tool with another behavior. While its first one
            // holds, the switches are set again from that, as they would be for a new tool.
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
        // Signed, so that a negative number from the file compares as negative. With two tools
        // present, 1 changes a tool, 2 appends one, and 3 or -1 is rejected.
        const auto toolCount = static_cast<std::int64_t>(m_simulation.GetToolList().GetCount());
        if (tool != toolCount)
        {
            CheckStored(tool >= 0 && tool <= toolCount);
            m_simulation.SetToolBehavior(tool, behavior);
            return;
        }
        // The file can have behaviors for more tools than it lists.
        CheckStored(static_cast<std::size_t>(tool) < m_stored.tools.items.size());
        const StoredTool& stored = *m_stored.tools.items[tool];
        const auto restored = m_toolMaker.Make(stored.hostTool, tool, stored.customId);
        // The switches are set before the tool joins the simulation.
        ApplyPartSwitches(*restored, behavior);
        m_simulation.AppendTool(restored, behavior);
    }

    // Must outlive the builder, which also removes the event of the repeated tools from it.
    StoredSimulationList& m_stored;
    std::map<std::uint64_t, Parameters> m_parameterChanges;
    std::multimap<std::int64_t, std::pair<std::int32_t, const Behavior*>> m_behaviorChanges; ///< by move, then tool
    ToolMaker m_toolMaker;
    ProgressSection m_progress;
    std::size_t m_nextEvent = 0;
    StoredRepeatedTools m_repeatedTools;
    // Initialized through m_stored, which is declared first for that reason. Points must be
    // dropped by KeepRestorePoints before a builder exists, as erasing could invalidate this
    // iterator.
    std::map<std::int64_t, std::int32_t>::const_iterator m_nextRestorePoint = GetRestorePoints().begin();
    qdvSimulationList m_simulation;
};
} // namespace

StoredPlayer::StoredPlayer(const qdvSimulationPlayer& player, const qdvSimulationList& simulation)
    : nextMove(player.GetNextMoveToSimulate()), activeToolBase(player.GetActiveToolBase())
{
    for (std::uint64_t tool = activeToolBase; tool < simulation.GetToolList().GetCount(); ++tool)
        toolPositions.push_back(player.GetActiveToolPos(tool));
}

void StoredPlayer::CheckFor(const qdvSimulationList& simulation) const
{
    const std::uint64_t toolCount = simulation.GetToolList().GetCount();
    // Comparing the base first keeps the unsigned difference from wrapping, as it would for 2
    // tools and a base of 3.
    CheckStored(nextMove <= simulation.GetMoveList().GetCount() && activeToolBase <= toolCount &&
                toolPositions.size() <= toolCount - activeToolBase);

    const auto isPossible = [toolCount](const auto& point)
    {
        const std::uint64_t base = point.second.activeToolBase;
        return base <= toolCount && point.second.lastToolPositions.size() <= toolCount - base;
    };
    // The times must match one to one, which the maker in LoadSimulationList arranges by dropping
    // points on both sides.
    CheckStored(std::ranges::equal(restorePoints | std::views::keys, simulation.GetMoveList().GetPastRestoreTimes()) &&
                std::ranges::all_of(restorePoints, isPossible));
}

void StoredPlayer::RestoreTo(qdvSimulationPlayer& player) const
{
    const auto setTools = [&player](std::uint64_t base, const std::vector<MATH::Frame<float>>& positions)
    {
        player.SetActiveToolBase(base);
        for (std::size_t i = 0; i < positions.size(); ++i)
            player.SetActiveToolPos(base + i, positions[i]);
    };
    // Old restore points go first. Each point is created after its tools are set, and the present
    // tools and the next move follow when all points are made.
    player.Reset();
    for (const auto& [time, point] : restorePoints)
    {
        setTools(point.activeToolBase, point.lastToolPositions);
        player.CreateRestorePoint(time);
    }
    setTools(activeToolBase, toolPositions);
    player.SetNextMoveToSimulate(nextMove);
}
} // namespace Verifier

BOOST_CLASS_VERSION(Verifier::StoredWireMoves, 2)
BOOST_CLASS_VERSION(Verifier::StoredSimulationList, 2)
BOOST_CLASS_VERSION(Verifier::StoredPlayer, 5)
BOOST_CLASS_VERSION(Verifier::qdvSimulationPlayer::RestorePoint, 1)

namespace boost::serialization
{
using namespace Verifier;

template <class Archive>
void serialize(Archive& archive, qdvSimulationPlayer::RestorePoint& point, unsigned int version)
{
    SerializeAll(archive, point.activeToolBase, point.lastToolPositions);
    // Points of version 0 have positions from tool 0 on, while RestoreTo counts from the base.
    if (version == 0)
        KeepActiveTools(point.activeToolBase, point.lastToolPositions);
}

/// In the oldest files the player has the whole simulation.
template <class Archive>
void LoadOldPlayer(Archive& archive, StoredPlayer& player, unsigned int version)
{
    StoredSimulationList simulation;
    std::vector<OldToolEntry> tools;
    // The order of these oldest files: moves, tools with positions, progress, events, and
    // behaviors in version 1 only.
    SerializeAll(archive, simulation.moves.moves, tools, player.nextMove, player.activeToolBase,
        simulation.events.items, When(version == 1, simulation.behaviors));
    simulation.TakePresentParameters(archive);
    for (const auto& [tool, position] : tools)
    {
        simulation.tools.items.push_back(tool);
        player.toolPositions.push_back(position);
    }
    KeepActiveTools(player.activeToolBase, player.toolPositions);
    // Has to come before building, since the builder appends a tool only together with a behavior.
    simulation.AddMissingBehaviors();
    player.simulation = misc::MakeAutoPointer<qdvSimulationList>(SimulationBuilder(simulation).Build());
}

template <class Archive>
void serialize(Archive& archive, StoredPlayer& player, unsigned int version)
{
    if constexpr (Archive::is_loading::value)
        if (constexpr unsigned int kFirstWithoutSimulation = 2; version < kFirstWithoutSimulation)
            return LoadOldPlayer(archive, player, version);

    constexpr unsigned int kFirstWithoutOldTools = 4;
    SerializeAll(archive, player.nextMove, player.activeToolBase, player.toolPositions);
    // Versions 2 and 3 still have the positions of all tools.
    if (version < kFirstWithoutOldTools)
        KeepActiveTools(player.activeToolBase, player.toolPositions);

    auto& points = player.restorePoints;
    // Without points the last time is -1, below any that is kept. Loading replaces it and removes
    // points that lie after it.
    StoredRestorePoints<qdvSimulationPlayer::RestorePoint> stored{
        points, {}, points.empty() ? -1 : points.rbegin()->first};
    stored.Serialize(archive, version >= 3, version >= 5);
    points = std::move(stored.points);
}
} // namespace boost::serialization

namespace Verifier
{
// Copies everything now and writes when the returned function is called. In between, the archive
// already knows whether material is added, and it must live until that call because it is captured
// by reference.
std::function<void()> PrepareSimulationList(qdVerifierBOArchive& archive, const qdvSimulationList& simulation)
{
    const auto stored = std::make_shared<StoredSimulationList>(simulation);
    if (archive.savesRestorePoints)
        stored->AddRestorePoints(simulation);
    archive.savesAddedMaterial |= stored->behaviors.AddMaterial();
    return [&archive, stored] { archive << std::as_const(*stored); };
}

SimulationMaker LoadSimulationList(qdVerifierBIArchive& archive)
{
    const auto stored = std::make_shared<StoredSimulationList>();
    archive >> *stored;
    // Gaps are filled here for such files, as the builder needs a first behavior for each tool.
    if (stored->behaviors.isMoveByMove)
        stored->AddMissingBehaviors();
    // The stored list is shared because it must survive until the player is known, long after this
    // function has returned.
    return [stored, progress = archive.GetProgress()](StoredPlayer& player, std::int64_t currentTime)
    {
        stored->KeepRestorePoints(player, currentTime);
        // Now the other way round: the player loses the points that the simulation doesn't keep.
        // Afterwards both have the same times, which StoredPlayer::CheckFor demands.
        std::erase_if(player.restorePoints,
            [&](const auto& point) { return !stored->moves.restorePoints.points.contains(point.first); });
        return SimulationBuilder(*stored, progress).Build();
    };
}

void SavePlayer(qdVerifierBOArchive& archive, const StoredPlayer& player)
{
    archive << player;
}

// The result is as the file has it. CheckFor must accept it before RestoreTo is called.
StoredPlayer LoadPlayer(qdVerifierBIArchive& archive)
{
    StoredPlayer player;
    archive >> player;
    return player;
}
} // namespace Verifier
