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

/// The place of a list's restore points: how long the list was at each, and what comes after its present end.
template <class Point, class Rest>
struct StoredRestorePoints
{
    template <class Archive>
    void SerializeInto(Archive& archive)
    {
        SerializeAll(archive, points, rest, lastTime);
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

    /// Calls `visit(map, value)` for every parameter, in the order of the file.
    template <class Visit>
    void ForEachMap(Parameters& parameters, const Visit& visit)
    {
        visit(rotaryAxis, parameters.rotaryAxis);
        visit(cuttingTolerance, parameters.cuttingTolerance);
        visit(collisionTolerances, parameters.collisionTolerances);
        visit(safetyDistances, parameters.safetyDistances);
        visit(forceCorrectMaterialRemoval, parameters.forceCorrectMaterialRemoval);
        visit(wirePoint, parameters.wirePlane.point);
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
        if (m_simulation.GetToolList().GetCount() != m_stored.tools.tools.size() || !m_parameterChanges.empty() ||
            !m_behaviorChanges.empty() || m_nextEvent != m_stored.events.events.size())
            ThrowUnknownFormat(); // something happens after the last move
        m_simulation.GetWireMoveStatistics().SetFlags(m_stored.wireMoves.flags);
        return std::move(m_simulation);
    }

private:
    /// What the host did before the next move.
    void ApplyChanges()
    {
        const std::uint64_t moveIndex = m_simulation.GetMoveList().GetCount();
        const auto behaviors = m_behaviorChanges.equal_range(static_cast<std::int64_t>(moveIndex));
        for (auto change = behaviors.first; change != behaviors.second; ++change)
            ApplyBehavior(change->second.first, *change->second.second);
        m_behaviorChanges.erase(behaviors.first, behaviors.second);

        if (const auto parameters = m_parameterChanges.extract(moveIndex))
            m_simulation.SetParameters(parameters.mapped());

        const std::vector<StoredEvent>& events = m_stored.events.events;
        for (; m_nextEvent < events.size() && events[m_nextEvent].moveIndex == moveIndex; ++m_nextEvent)
            m_simulation.AddEvent(events[m_nextEvent].event);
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
        qdvTool::PartSwitches& switches = restored->GetPartSwitches();
        FindPartSwitches(behavior, switches.moveModes, switches.cuttingPart);
        m_simulation.AppendTool(restored, behavior);
    }

    StoredSimulationList& m_stored;
    std::map<std::uint64_t, Parameters> m_parameterChanges;
    std::multimap<std::int64_t, std::pair<std::int32_t, const Behavior*>> m_behaviorChanges; ///< by move, then tool
    std::size_t m_nextEvent = 0;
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
}

void StoredPlayer::RestoreTo(qdvSimulationPlayer& player) const
{
    player.Reset();
    player.SetActiveToolBase(activeToolBase);
    for (std::size_t i = 0; i < toolPositions.size(); ++i)
        player.SetActiveToolPos(activeToolBase + i, toolPositions[i]);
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
        parameters.safetyDistances, parameters.forceCorrectMaterialRemoval, parameters.wirePlane.point,
        parameters.wirePlane.lower, parameters.wirePlane.upper, parameters.experimentalSettings,
        parameters.noCutHistory);
}

template <class Archive>
void serialize(Archive& archive, StoredPlayer& player, unsigned int version)
{
    RequireVersion(version, 5);
    std::map<std::int64_t, StoredPlayer> restorePoints;
    std::int64_t lastTime = -1;
    SerializeAll(archive, player.nextMove, player.activeToolBase, player.toolPositions, restorePoints, lastTime);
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
    const StoredSimulationList stored(simulation);
    archive << stored;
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
