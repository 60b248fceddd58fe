#include "qdVerifierCore/src/persistence/StoredSimulation.h"

#include "foundation/qdNotBuiltYet.h"
#include "qdVerifierCore/src/engine/qdvParameters.h"
#include "qdVerifierCore/src/persistence/StoredBehavior.h"
#include "qdVerifierCore/src/persistence/StoredContour.h"
#include "qdVerifierCore/src/persistence/StoredMoves.h"
#include "qdVerifierCore/src/persistence/StoredPointers.h"
#include "qdVerifierCore/src/persistence/StoredSpindleState.h"
#include "qdVerifierCore/src/persistence/StoredTool.h"
#include "qdVerifierCore/src/persistence/StoredWorkpiece.h"
#include "qdVerifierCore/src/state/AddMaterialEvent.h"
#include "qdVerifierCore/src/state/DeleteOrKeepChunksEvent.h"
#include "qdVerifierCore/src/state/ToolChangeEvent.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/turning/BooleanIntersectRevolvedEvent.h"
#include "qdVerifierCore/src/turning/ResetTurningSpindleModeEvent.h"
#include "qdVerifierCore/src/turning/SetTurningRotaryAxisEvent.h"
#include "qdVerifierCore/src/turning/SetTurningSpindleModeEvent.h"

#include <boost/serialization/base_object.hpp>
#include <boost/serialization/export.hpp>
#include <boost/serialization/map.hpp>
#include <boost/serialization/vector.hpp>

#include <algorithm>
#include <ranges>

namespace Verifier
{
namespace
{
using Behavior = VerifierUtil::qdvToolBehavior;
using Parameters = qdvTimeTrackedParameters;
using MovePointer = boost::intrusive_ptr<qdvToolMove>;

void RequireVersion(unsigned int version, unsigned int known)
{
    if (version != known)
        QD_NOT_BUILT_YET("simulations of older files");
}

/// A list's restore points: how long the list was at each. What comes after its present end stays behind.
template <class Point, class Rest>
struct StoredRestorePoints
{
    template <class Archive>
    void SerializeInto(Archive& archive)
    {
        SerializeAll(archive, points, rest, lastTime);
        points.erase(points.upper_bound(lastTime), points.end());
    }

    void Add(std::int64_t time, Point point)
    {
        points.emplace(time, std::move(point));
        lastTime = std::max(lastTime, time);
    }

    std::map<std::int64_t, Point> points;
    Rest rest;
    std::int64_t lastTime = -1;
};

struct StoredMoveList
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        RequireVersion(version, 3);
        auto count = static_cast<std::int32_t>(moves.size());
        std::vector<std::int32_t> numbers;
        constexpr std::int16_t kNoCache = -1;
        std::int16_t cache = kNoCache;
        bool flag = false;
        archive& count;
        for (std::int32_t i = 0; i < count; ++i)
            if constexpr (Archive::is_saving::value)
                archive << static_cast<const qdvToolMove*>(moves[i].get());
            else if (moves.push_back(static_cast<qdVerifierBIArchive&>(archive).template LoadShared<MovePointer>());
                     !moves.back())
                ThrowUnknownFormat();
        archive& numbers;
        restorePoints.SerializeInto(archive);
        SerializeAll(archive, cache, flag);
        if (cache != kNoCache)
            misc::ThrowException("Verifier::MoveCache::load: Serialization of move cache is not implemented yet.");
    }

    std::vector<MovePointer> moves;
    StoredRestorePoints<std::int32_t, std::vector<std::int32_t>> restorePoints;
};

struct StoredToolList
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        RequireVersion(version, 2);
        archive& tools;
        restorePoints.SerializeInto(archive);
    }

    std::vector<misc::qdAutoPointer<StoredTool>> tools;
    StoredRestorePoints<std::int32_t, std::vector<misc::qdAutoPointer<StoredTool>>> restorePoints;
};

struct StoredEvent
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        SerializeAll(archive, moveIndex, event);
    }

    std::uint64_t moveIndex = 0;
    misc::qdAutoPointer<SimulationEvent> event;
};

struct StoredEventList
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        RequireVersion(version, 3);
        archive& events;
        restorePoints.SerializeInto(archive);
    }

    std::vector<StoredEvent> events;
    StoredRestorePoints<std::int32_t, std::vector<StoredEvent>> restorePoints;
};

template <class Index, class T>
struct StoredChangePoint
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        SerializeAll(archive, changeCount, lastIndex, lastValue);
    }

    std::uint64_t changeCount = 0;
    std::int32_t lastIndex = 0;
    T lastValue{};
};

/// The behaviors of one tool.
struct StoredBehaviorHistory
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        RequireVersion(version, 1);
        std::uint64_t changeCount = changes.size();
        SerializeAll(archive, changes, changeCount);
        restorePoints.SerializeInto(archive);
    }

    std::map<std::int32_t, Behavior> changes; ///< by the first move
    StoredRestorePoints<StoredChangePoint<std::int32_t, Behavior>, std::map<std::int32_t, Behavior>> restorePoints;
};

struct StoredBehaviorMap
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        RequireVersion(version, 2);
        archive& tools;
    }

    std::map<std::int32_t, StoredBehaviorHistory> tools;
};

/// From which move on which value of one parameter holds.
template <class T>
struct StoredChangeMap
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        archive& changes;
        restorePoints.SerializeInto(archive);
    }

    const T& GetValueAt(std::uint64_t moveIndex) const
    {
        const auto next = changes.upper_bound(moveIndex);
        if (next == changes.begin())
            ThrowUnknownFormat();
        return std::prev(next)->second;
    }

    std::map<std::uint64_t, T> changes;
    StoredRestorePoints<StoredChangePoint<std::uint64_t, T>, std::map<std::uint64_t, T>> restorePoints;
};

struct StoredWireMoves
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        RequireVersion(version, 2);
        SerializeAll(archive, flags.smallCircleDetected, flags.stronglyTilted, flags.alwaysVertical,
            flags.otherMoveSeen, flags.wireMoveSeen);
    }

    WireMoveStatistics::Flags flags;
};

/// Files tell each parameter's changes apart; the engine keeps all parameters together.
struct StoredParameterList
{
    StoredParameterList() = default;
    explicit StoredParameterList(const qdvTimeTrackedParameterList& list)
    {
        for (const auto& [moveIndex, parameters] : list.GetChanges().GetItems())
        {
            currentFrom = moveIndex;
            current = parameters;
            ForEachMap(current,
                [moveIndex](auto& map, const auto& value)
                {
                    if (map.changes.empty() || !(std::prev(map.changes.end())->second == value))
                        map.changes.emplace_hint(map.changes.end(), moveIndex, value);
                });
        }
    }

    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        SerializeAll(archive, currentFrom, current);
        ForEachMap(current, [&archive](auto& map, auto&) { archive& map; });
    }

    std::map<std::uint64_t, Parameters> Restore()
    {
        std::map<std::uint64_t, Parameters> changes;
        Parameters parameters;
        ForEachMap(parameters,
            [&changes](const auto& map, auto&)
            {
                for (const auto& [moveIndex, value] : map.changes)
                    changes[moveIndex];
            });
        for (auto& [moveIndex, change] : changes)
            ForEachMap(change, [index = moveIndex](const auto& map, auto& value) { value = map.GetValueAt(index); });
        changes.erase(changes.lower_bound(currentFrom), changes.end());
        changes[currentFrom] = current;
        return changes;
    }

    /// These parameters held after that many moves.
    void AddRestorePoint(std::int64_t time, std::uint64_t moveCount, Parameters then)
    {
        ForEachMap(then,
            [time, moveCount](auto& map, const auto& value)
            {
                const auto next = map.changes.lower_bound(moveCount);
                const auto count = static_cast<std::uint64_t>(std::distance(map.changes.begin(), next));
                const bool isOlder = count > 0 && std::prev(next)->second == value;
                const std::uint64_t lastIndex = isOlder ? std::prev(next)->first : moveCount;
                map.restorePoints.Add(time, {isOlder ? count : count + 1, static_cast<std::int32_t>(lastIndex), value});
            });
    }

    Parameters GetParametersAtRestorePoint(std::int64_t time)
    {
        Parameters parameters;
        ForEachMap(
            parameters, [time](const auto& map, auto& value) { value = map.restorePoints.points.at(time).lastValue; });
        return parameters;
    }

    /// Calls `visit(map, value)` for every parameter, in the order of the file.
    template <class Visit>
    void ForEachMap(Parameters& parameters, const Visit& visit)
    {
        visit(rotaryAxis, parameters.rotaryAxis);
        visit(cuttingTolerance, parameters.cuttingTolerance);
        visit(collisionTolerances, parameters.collisionTolerances);
        visit(safetyDistances, parameters.safetyDistances);
        visit(forceCorrectMaterialRemoval, parameters.forceCorrectMaterialRemoval);
        visit(wirePoint, parameters.wirePlane.normal);
        visit(wireLower, parameters.wirePlane.lower);
        visit(wireUpper, parameters.wirePlane.upper);
        visit(experimentalSettings, parameters.experimentalSettings);
        visit(noCutHistory, parameters.noCutHistory);
    }

    std::uint64_t currentFrom = 0;
    Parameters current;
    StoredChangeMap<VerifierUtil::TurningRotaryAxis> rotaryAxis;
    StoredChangeMap<float> cuttingTolerance;
    StoredChangeMap<qdvCollisionHandling::Tolerances> collisionTolerances;
    StoredChangeMap<qdvCollisionHandling::SafetyDistances> safetyDistances;
    StoredChangeMap<bool> forceCorrectMaterialRemoval;
    StoredChangeMap<cadcam::qdTPoint3d<float>> wirePoint;
    StoredChangeMap<float> wireLower;
    StoredChangeMap<float> wireUpper;
    StoredChangeMap<VerifierUtil::qdvExperimentalSettings> experimentalSettings;
    StoredChangeMap<bool> noCutHistory;
};

/// The part of a tool, as an object of its own.
struct StoredPart
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        archive& part;
    }

    std::uint32_t part;
};

struct StoredMoveStamp
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        StoredPart part{stamp.part};
        SerializeAll(archive, stamp.move, part, stamp.isMarked, stamp.keepsMarks);
        stamp.part = part.part;
        if (stamp.move < qdvVertexData::kNoMove || stamp.move > qdvVertexData::kLastMove || part.part < 1 ||
            part.part > 4)
            ThrowUnknownFormat();
    }

    qdvMoveConstantVertexData stamp;
};

/// One of three values.
template <class Archive, class Choice>
void SerializeChoice(Archive& archive, Choice& choice)
{
    auto value = static_cast<std::int32_t>(choice);
    archive& value;
    if (value < 0 || value > 2)
        ThrowUnknownFormat();
    choice = static_cast<Choice>(value);
}

/// The parts of a simulation in the order of the file.
struct StoredSimulationList
{
    StoredSimulationList() = default;
    explicit StoredSimulationList(const qdvSimulationList& simulation)
        : parameters(simulation.GetParameterList()), wireMoves{simulation.GetWireMoveStatistics().GetFlags()}
    {
        const qdvMoveList& moveList = simulation.GetMoveList();
        for (std::uint64_t i = 0; i < moveList.GetCount(); ++i)
            moves.moves.emplace_back(&moveList.GetMoveUnsafe(i));
        for (std::uint64_t i = 0; i < simulation.GetToolList().GetCount(); ++i)
            tools.tools.push_back(misc::MakeAutoPointer<StoredTool>(simulation.GetToolList().GetTool(i)));
        for (const IndexedReplayEvent& event : simulation.GetEventList().GetItems())
            events.events.push_back({event.moveIndex, event.event});
        for (const auto& [tool, history] : simulation.GetAdditionalToolData().GetToolBehaviors().GetHistories())
            for (const auto& [moveIndex, behavior] : history.GetItems())
                behaviors.tools[tool].changes.emplace(static_cast<std::int32_t>(moveIndex), behavior);
    }

    /// Steps back through all past restore points.
    void AddRestorePoints(const qdvSimulationList& present)
    {
        const auto past = present.GetMoveList().GetPastRestoreTimes();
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
                   [&](auto last) { return events[last].event == laterEvents[last].event; });
    }

    void AddRestorePoint(std::int64_t time, const qdvSimulationList& then)
    {
        const std::uint64_t moveCount = then.GetMoveList().GetCount();
        moves.restorePoints.Add(time, static_cast<std::int32_t>(moveCount));
        tools.restorePoints.Add(time, static_cast<std::int32_t>(then.GetToolList().GetCount()));
        events.restorePoints.Add(time, static_cast<std::int32_t>(then.GetEventList().GetItems().size()));
        parameters.AddRestorePoint(time, moveCount, then.GetParameterList().GetCurrentParameters());
        for (const auto& [tool, history] : then.GetAdditionalToolData().GetToolBehaviors().GetHistories())
            if (const auto changes = history.GetItems(); !changes.empty())
                behaviors.tools[tool].restorePoints.Add(
                    time, {changes.size(), static_cast<std::int32_t>(changes.back().first), changes.back().second});
    }

    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        RequireVersion(version, 2);
        SerializeAll(archive, moves, tools, events, behaviors, parameters, wireMoves);
    }

    StoredMoveList moves;
    StoredToolList tools;
    StoredEventList events;
    StoredBehaviorMap behaviors;
    StoredParameterList parameters;
    StoredWireMoves wireMoves;
};

/// Lets everything happen again in its order, so that damaged data meets the checks of every operation.
class SimulationBuilder
{
public:
    explicit SimulationBuilder(StoredSimulationList& stored)
        : m_stored(stored), m_parameterChanges(stored.parameters.Restore())
    {
        for (const auto& [tool, history] : stored.behaviors.tools)
            for (const auto& [moveIndex, behavior] : history.changes)
                m_behaviorChanges.emplace(moveIndex, std::pair(tool, &behavior));
    }

    qdvSimulationList Build()
    {
        for (const MovePointer& move : m_stored.moves.moves)
        {
            ApplyChanges();
            qdvToolMove& added = m_simulation.AppendMove(move->GetTrace(), move->GetParameters());
            added.SetState(move->GetState());
            added.SetRemovedVolume(move->GetRemovedVolume());
        }
        ApplyChanges();
        if (m_simulation.GetToolList().GetCount() != m_stored.tools.tools.size() ||
            m_parameterChanges.rbegin()->first > m_simulation.GetMoveList().GetCount() || !m_behaviorChanges.empty() ||
            m_nextEvent != m_stored.events.events.size() || m_nextRestorePoint != GetRestorePoints().end())
            ThrowUnknownFormat(); // something happens after the last move
        m_simulation.GetWireMoveStatistics().SetFlags(m_stored.wireMoves.flags);
        return std::move(m_simulation);
    }

private:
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
        const bool hadRestorePoint = hasRestorePoint();
        for (; hasRestorePoint(); ++m_nextRestorePoint)
            BuildRestorePoint(m_nextRestorePoint->first);
        if (hadRestorePoint)
            ApplyPresentBehaviors(moveIndex);

        const auto behaviors = m_behaviorChanges.equal_range(static_cast<std::int64_t>(moveIndex));
        for (auto change = behaviors.first; change != behaviors.second; ++change)
            ApplyBehavior(change->second.first, *change->second.second);
        m_behaviorChanges.erase(behaviors.first, behaviors.second);

        if (hadRestorePoint || m_parameterChanges.contains(moveIndex))
            if (const auto next = m_parameterChanges.upper_bound(moveIndex); next != m_parameterChanges.begin())
                m_simulation.SetParameters(std::prev(next)->second);

        const std::vector<StoredEvent>& events = m_stored.events.events;
        while (m_nextEvent < events.size() && events[m_nextEvent].moveIndex == moveIndex)
            m_simulation.AddEvent(events[m_nextEvent++].event);
    }

    /// The state between two changes before the next move.
    void BuildRestorePoint(std::int64_t time)
    {
        const std::int32_t toolCount = m_stored.tools.restorePoints.points.at(time);
        for (std::int32_t tool = 0; tool < toolCount; ++tool)
            ApplyBehavior(tool, m_stored.behaviors.tools.at(tool).restorePoints.points.at(time).lastValue);
        m_simulation.SetParameters(m_stored.parameters.GetParametersAtRestorePoint(time));
        const auto eventCount = static_cast<std::size_t>(m_stored.events.restorePoints.points.at(time));
        while (m_nextEvent < eventCount)
        {
            const StoredEvent& event = m_stored.events.events.at(m_nextEvent++);
            if (event.moveIndex != m_simulation.GetMoveList().GetCount())
                ThrowUnknownFormat();
            m_simulation.AddEvent(event.event);
        }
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
            if (next == changes.begin())
                ThrowUnknownFormat();
            const Behavior& behavior = std::prev(next)->second;
            m_simulation.SetToolBehavior(tool, behavior);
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
        if (tool != toolCount)
        {
            if (tool < 0 || tool > toolCount)
                ThrowUnknownFormat();
            m_simulation.SetToolBehavior(tool, behavior);
            return;
        }
        if (static_cast<std::size_t>(tool) >= m_stored.tools.tools.size())
            ThrowUnknownFormat();
        StoredTool stored = *m_stored.tools.tools[tool];
        stored.index = tool;
        const auto restored = stored.Restore();
        ApplyPartSwitches(*restored, behavior);
        m_simulation.AppendTool(restored, behavior);
    }

    StoredSimulationList& m_stored;
    std::map<std::uint64_t, Parameters> m_parameterChanges;
    std::multimap<std::int64_t, std::pair<std::int32_t, const Behavior*>> m_behaviorChanges; ///< by move, then tool
    std::size_t m_nextEvent = 0;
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
    if (nextMove > simulation.GetMoveList().GetCount() || activeToolBase > toolCount ||
        toolPositions.size() > toolCount - activeToolBase)
        ThrowUnknownFormat();

    const auto isPossible = [toolCount](const auto& point)
    {
        const auto& [base, positions] = point.second;
        return base <= toolCount && positions.size() <= toolCount - base;
    };
    if (!std::ranges::equal(restorePoints | std::views::keys, simulation.GetMoveList().GetPastRestoreTimes()) ||
        !std::ranges::all_of(restorePoints, isPossible))
        ThrowUnknownFormat();
}

void StoredPlayer::RestoreTo(qdvSimulationPlayer& player) const
{
    const auto setTools = [&player](std::uint64_t base, const std::vector<MATH::Frame<float>>& positions)
    {
        player.SetActiveToolBase(base);
        for (std::size_t i = 0; i < positions.size(); ++i)
            player.SetActiveToolPos(base + i, positions[i]);
    };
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

BOOST_CLASS_VERSION(Verifier::StoredMoveList, 3)
BOOST_CLASS_VERSION(Verifier::StoredToolList, 2)
BOOST_CLASS_VERSION(Verifier::StoredEventList, 3)
BOOST_CLASS_VERSION(Verifier::StoredBehaviorHistory, 1)
BOOST_CLASS_VERSION(Verifier::StoredBehaviorMap, 2)
BOOST_CLASS_VERSION(Verifier::StoredWireMoves, 2)
BOOST_CLASS_VERSION(Verifier::StoredSimulationList, 2)
BOOST_CLASS_VERSION(Verifier::StoredPlayer, 5)
BOOST_CLASS_VERSION(Verifier::qdvSimulationPlayer::RestorePoint, 1)
BOOST_CLASS_VERSION(Verifier::SimulationEvent, 1)

namespace boost::serialization
{
using namespace Verifier;

template <class Archive>
void serialize(Archive& archive, SimulationEvent&, unsigned int version)
{
    bool unused = false;
    if (version < 1)
        archive& unused;
}

template <class Archive>
void serialize(Archive& archive, ToolChangeEvent& event, unsigned int)
{
    archive& base_object<SimulationEvent>(event);
}

template <class Archive>
void serialize(Archive& archive, DeleteOrKeepChunksEvent& event, unsigned int)
{
    auto& [positions, distance, selection] = event.GetPlaces();
    StoredSpindleState unusedSpindle;
    std::int32_t unused = 0;
    bool keeps = selection == ChunkSelection::AllOthers;
    SerializeAll(archive, base_object<SimulationEvent>(event), unusedSpindle, unused, positions, distance, keeps);
    selection = keeps ? ChunkSelection::AllOthers : ChunkSelection::These;
}

template <class Archive>
void serialize(Archive& archive, ResetTurningSpindleModeEvent& event, unsigned int)
{
    archive& base_object<SimulationEvent>(event);
}

template <class Archive>
void serialize(Archive& archive, SetTurningSpindleModeEvent& event, unsigned int)
{
    archive& base_object<SimulationEvent>(event);
    SerializeChoice(archive, event.GetMode());
}

template <class Archive>
void serialize(Archive& archive, SetTurningRotaryAxisEvent& event, unsigned int)
{
    archive& base_object<SimulationEvent>(event);
    SerializeChoice(archive, event.GetAxis());
}

template <class Archive>
void serialize(Archive& archive, BooleanIntersectRevolvedEvent& event, unsigned int)
{
    auto& [profile, axis, stamp] = event.GetSolid();
    StoredMoveStamp stored{stamp};
    SerializeAll(archive, base_object<SimulationEvent>(event), profile);
    SerializeChoice(archive, axis);
    archive& stored;
    stamp = stored.stamp;
}

template <class Archive>
void serialize(Archive& archive, AddMaterialEvent& event, unsigned int)
{
    archive& base_object<SimulationEvent>(event);
    if constexpr (Archive::is_saving::value)
        SaveWorkpiece(static_cast<qdVerifierBOArchive&>(archive), event.GetMaterial());
    else
        event.GetMaterial() = LoadWorkpiece(static_cast<qdVerifierBIArchive&>(archive));
}

template <class Archive>
void serialize(Archive& archive, qdvCollisionHandling::Tolerances& tolerances, unsigned int)
{
    SerializeAll(archive, tolerances.m_flute, tolerances.m_shaft, tolerances.m_arbor, tolerances.m_holder,
        tolerances.m_rapid, tolerances.m_rapidAcceleration, tolerances.m_epsilon);
}

template <class Archive>
void serialize(Archive& archive, qdvCollisionHandling::SafetyDistances& distances, unsigned int)
{
    SerializeAll(archive, distances.m_flute, distances.m_shaft, distances.m_arbor, distances.m_holder);
}

template <class Archive>
void serialize(Archive& archive, qdvTimeTrackedParameters& parameters, unsigned int)
{
    SerializeAll(archive, parameters.rotaryAxis, parameters.cuttingTolerance, parameters.collisionTolerances,
        parameters.safetyDistances, parameters.forceCorrectMaterialRemoval, parameters.wirePlane.normal,
        parameters.wirePlane.lower, parameters.wirePlane.upper, parameters.experimentalSettings,
        parameters.noCutHistory);
}

template <class Archive>
void serialize(Archive& archive, qdvSimulationPlayer::RestorePoint& point, unsigned int version)
{
    RequireVersion(version, 1);
    SerializeAll(archive, point.activeToolBase, point.lastToolPositions);
}

template <class Archive>
void serialize(Archive& archive, StoredPlayer& player, unsigned int version)
{
    RequireVersion(version, 5);
    auto& points = player.restorePoints;
    std::int64_t lastTime = points.empty() ? -1 : points.rbegin()->first;
    SerializeAll(archive, player.nextMove, player.activeToolBase, player.toolPositions, points, lastTime);
    points.erase(points.upper_bound(lastTime), points.end());
}
} // namespace boost::serialization

BOOST_CLASS_EXPORT_GUID(Verifier::ToolChangeEvent, "qdvToolMoveSimulationList::ToolChangeEvent")
BOOST_CLASS_EXPORT_GUID(Verifier::DeleteOrKeepChunksEvent, "qdvToolMoveSimulationList::DeleteOrKeepChunksEvent")
BOOST_CLASS_EXPORT_GUID(
    Verifier::ResetTurningSpindleModeEvent, "qdvToolMoveSimulationList::ResetTurningSpindleModeEvent")
BOOST_CLASS_EXPORT_GUID(Verifier::SetTurningSpindleModeEvent, "qdvToolMoveSimulationList::SetTurningSpindleModeEvent")
BOOST_CLASS_EXPORT_GUID(Verifier::SetTurningRotaryAxisEvent, "qdvToolMoveSimulationList::SetTurningRotaryAxisEvent")
BOOST_CLASS_EXPORT_GUID(
    Verifier::BooleanIntersectRevolvedEvent, "qdvToolMoveSimulationList::BooleanIntersectRevolvedEvent")
BOOST_CLASS_EXPORT_GUID(Verifier::AddMaterialEvent, "qdvToolMoveSimulationList::AddMaterialEvent")

namespace Verifier
{
void SaveSimulationList(qdVerifierBOArchive& archive, const qdvSimulationList& simulation)
{
    StoredSimulationList stored(simulation);
    if (archive.savesRestorePoints)
        stored.AddRestorePoints(simulation);
    archive << std::as_const(stored);
}

qdvSimulationList LoadSimulationList(qdVerifierBIArchive& archive)
{
    StoredSimulationList stored;
    archive >> stored;
    return SimulationBuilder(stored).Build();
}

void SavePlayer(qdVerifierBOArchive& archive, const StoredPlayer& player)
{
    archive << player;
}

StoredPlayer LoadPlayer(qdVerifierBIArchive& archive)
{
    StoredPlayer player;
    archive >> player;
    return player;
}
} // namespace Verifier
