#include "qdVerifierCore/src/persistence/StoredSimulation.h"

#include "qdVerifierCore/src/parameters/qdvParameters.h"
#include "qdVerifierCore/src/persistence/ProgressSection.h"
#include "qdVerifierCore/src/persistence/StoredBehavior.h"
#include "qdVerifierCore/src/persistence/StoredEvents.h"
#include "qdVerifierCore/src/persistence/StoredMoves.h"
#include "qdVerifierCore/src/persistence/StoredPointers.h"
#include "qdVerifierCore/src/persistence/StoredTool.h"
#include "qdVerifierCore/src/tooltraces/ToolMaker.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"

#include <boost/serialization/map.hpp>
#include <boost/serialization/vector.hpp>

#include <algorithm>
#include <ranges>
#include <tuple>

namespace Verifier
{
namespace
{
using Behavior = VerifierUtil::qdvToolBehavior;
using Parameters = qdvTimeTrackedParameters;
using MovePointer = boost::intrusive_ptr<qdvToolMove>;

/// How restore points lie in a file.
enum class RestorePointForm
{
    None,
    OldTimes, ///< of 32 bits, and nothing tells which point is the present one
    Current
};

RestorePointForm GetForm(unsigned int version, unsigned int first, unsigned int firstCurrent)
{
    if (version < first)
        return RestorePointForm::None;
    return version < firstCurrent ? RestorePointForm::OldTimes : RestorePointForm::Current;
}

/// A list's restore points: how long the list was at each. What comes after its present end stays behind.
template <class Point, class... Rest>
struct StoredRestorePoints
{
    template <class Archive>
    void Serialize(Archive& archive, RestorePointForm form)
    {
        std::map<std::int32_t, Point> oldPoints;
        if (form == RestorePointForm::OldTimes)
        {
            std::apply([&](auto&... unused) { SerializeAll(archive, oldPoints, unused...); }, rest);
            points.insert(oldPoints.begin(), oldPoints.end());
        }
        if (form != RestorePointForm::Current)
            return;
        std::apply([&](auto&... unused) { SerializeAll(archive, points, unused..., lastTime); }, rest);
        points.erase(points.upper_bound(lastTime), points.end());
    }

    void Add(std::int64_t time, Point point)
    {
        points.emplace(time, std::move(point));
        lastTime = std::max(lastTime, time);
    }

    std::map<std::int64_t, Point> points;
    std::tuple<Rest...> rest;
    std::int64_t lastTime = -1;
};

/// A pointer to a move, which has no frame of its own in a file.
struct StoredMove
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        SerializeShared(archive, move);
    }

    MovePointer move;
};

/// The same with a frame.
struct StoredMoveHandle
{
    auto GetFields() { return std::tie(move); }

    StoredMove move;
};

/// Moves that lie on the disk can't be saved from there. Files have a place for them all the same.
struct StoredMoveCache
{
    template <class Archive>
    void serialize(Archive&, unsigned int)
    {
        misc::ThrowException("Verifier::MoveCache::load: Serialization of move cache is not implemented yet.");
    }
};

struct StoredMoveList
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        if (version == 0)
            archive& moves;
        else
            SerializeCounted(archive);
        CheckStored(std::ranges::all_of(moves, [](const StoredMove& stored) { return stored.move != nullptr; }));
        if (version == 0)
            return;

        std::vector<std::int32_t> numbers;
        const StoredMoveCache* noCache = nullptr;
        bool flag = false;
        archive& numbers;
        restorePoints.Serialize(archive, GetForm(version, 2, 3));
        SerializeAll(archive, noCache, flag);
    }

    template <class Archive>
    void SerializeCounted(Archive& archive)
    {
        auto count = static_cast<std::int32_t>(moves.size());
        archive& count;
        ProgressSection progress(archive, std::max(count, 0), kMoveSteps);
        for (std::int32_t i = 0; i < count; ++i)
        {
            if (Archive::is_loading::value)
                moves.emplace_back();
            archive& moves[i];
            progress.Step();
        }
    }

    std::vector<StoredMove> moves;
    StoredRestorePoints<std::int32_t, std::vector<StoredMoveHandle>> restorePoints;
};

/// With restore points since that version, and in their present form since the next one.
template <class Item, unsigned int firstWithRestorePoints>
struct StoredList
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        archive& items;
        restorePoints.Serialize(archive, GetForm(version, firstWithRestorePoints, firstWithRestorePoints + 1));
    }

    std::vector<Item> items;
    StoredRestorePoints<std::int32_t, std::vector<Item>> restorePoints;
};

using StoredToolList = StoredList<misc::qdAutoPointer<StoredTool>, 1>;

struct StoredEvent
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        archive& moveIndex;
        if constexpr (Archive::is_saving::value)
            SaveEvent(static_cast<qdVerifierBOArchive&>(archive), event);
        else
            event = LoadEvent(static_cast<qdVerifierBIArchive&>(archive));
    }

    std::uint64_t moveIndex = 0;
    SimulationEventPointer event;
};

using StoredEventList = StoredList<StoredEvent, 2>;

template <class Index, class T>
struct StoredChangePoint
{
    auto GetFields() { return std::tie(changeCount, lastIndex, lastValue); }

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
        std::uint64_t changeCount = changes.size();
        SerializeAll(archive, changes, changeCount);
        restorePoints.Serialize(archive, GetForm(version, 0, 1));
    }

    std::map<std::int32_t, Behavior> changes; ///< by the first move
    StoredRestorePoints<StoredChangePoint<std::int32_t, Behavior>, std::map<std::int32_t, Behavior>> restorePoints;
};

struct StoredBehaviorMap
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        isMoveByMove = version < 2;
        if (isMoveByMove)
            LoadMoveByMove(archive);
        else
            archive& tools;
    }

    template <class Archive>
    void LoadMoveByMove(Archive& archive)
    {
        std::map<std::int32_t, std::map<std::uint64_t, Behavior>> behaviors;
        archive& behaviors;
        for (const auto& [tool, ofMoves] : behaviors)
        {
            auto& changes = tools[tool].changes;
            for (const auto& [moveIndex, behavior] : ofMoves)
                if (changes.empty() || !(std::prev(changes.end())->second == behavior))
                    changes.emplace_hint(changes.end(), static_cast<std::int32_t>(moveIndex), behavior);
        }
    }

    bool HasRestorePoint(std::int64_t time, std::int32_t toolCount) const
    {
        for (std::int32_t tool = 0; tool < toolCount; ++tool)
            if (const auto found = tools.find(tool);
                found == tools.end() || !found->second.restorePoints.points.contains(time))
                return false;
        return true;
    }

    bool AddMaterial() const
    {
        const auto adds = [](const auto& change) { return change.second.AddsMaterial(); };
        const auto addedThen = [](const auto& point) { return point.second.lastValue.AddsMaterial(); };
        return std::ranges::any_of(tools,
            [&](const auto& tool)
            {
                return std::ranges::any_of(tool.second.changes, adds) ||
                       std::ranges::any_of(tool.second.restorePoints.points, addedThen);
            });
    }

    std::map<std::int32_t, StoredBehaviorHistory> tools;
    bool isMoveByMove = false; ///< as older files have it; tools without moves are missing then
};

/// From which move on which value of one parameter holds.
template <class T>
struct StoredChangeMap
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int)
    {
        constexpr std::uint32_t kFirstWithRestorePoints = 982;
        constexpr std::uint32_t kFirstCurrent = 2019;
        archive& changes;
        restorePoints.Serialize(
            archive, GetForm(IsSince(archive, kFirstWithRestorePoints) + IsSince(archive, kFirstCurrent), 1, 2));
    }

    const T& GetValueAt(std::uint64_t moveIndex) const
    {
        const auto next = changes.upper_bound(moveIndex);
        CheckStored(next != changes.begin());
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
        SerializeAll(archive, When(version >= 2, flags.smallCircleDetected), flags.stronglyTilted, flags.alwaysVertical,
            flags.otherMoveSeen, flags.wireMoveSeen);
    }

    WireMoveStatistics::Flags flags;
};

/// In the order of the file.
auto GetValues(Parameters& parameters)
{
    auto& [normal, lower, upper] = parameters.wirePlane;
    return std::tie(parameters.rotaryAxis, parameters.cuttingTolerance, parameters.collisionTolerances,
        parameters.safetyDistances, parameters.forceCorrectMaterialRemoval, normal, lower, upper,
        parameters.experimentalSettings, parameters.noCutHistory);
}

template <class... Values>
std::tuple<StoredChangeMap<Values>...> MakeChangeMaps(std::tuple<Values&...>);

/// Files tell each parameter's changes apart; the engine keeps all parameters together.
struct StoredParameterList
{
    StoredParameterList() = default;
    explicit StoredParameterList(const qdvTimeTrackedParameterList& list)
    {
        for (const auto& [moveIndex, parameters] : list.GetChanges())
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

    bool HasRestorePoint(std::int64_t time)
    {
        bool isInAll = true;
        ForEachMap(current, [&](const auto& map, auto&) { isInAll &= map.restorePoints.points.contains(time); });
        return isInAll;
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
        std::apply([&](auto&... value) { std::apply([&](auto&... map) { (visit(map, value), ...); }, maps); },
            GetValues(parameters));
    }

    std::uint64_t currentFrom = 0;
    Parameters current;
    decltype(MakeChangeMaps(GetValues(std::declval<Parameters&>()))) maps;
};

/// The parts of a simulation in the order of the file.
struct StoredSimulationList
{
    StoredSimulationList() = default;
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
        if (const auto repeated = simulation.GetRepeatedTools().GetItems(); !repeated.empty())
        {
            repeatedTools =
                misc::MakeAutoPointer<RepeatedToolsInFile>(StoredRepeatedTools{{repeated.begin(), repeated.end()}, {}});
            events.items.push_back({moveList.GetCount(), repeatedTools});
        }
        const auto& histories = simulation.GetAdditionalToolData().GetToolBehaviors().GetAll();
        for (std::size_t tool = 0; tool < histories.size(); ++tool)
            for (const auto& [moveIndex, behavior] : histories[tool])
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
        const auto& histories = then.GetAdditionalToolData().GetToolBehaviors().GetAll();
        for (std::size_t tool = 0; tool < histories.size(); ++tool)
            if (const auto& changes = histories[tool]; !changes.empty())
                behaviors.tools[tool].restorePoints.Add(
                    time, {changes.size(), static_cast<std::int32_t>(changes.back().first), changes.back().second});
    }

    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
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
        auto lastMove = static_cast<std::int32_t>(moves.moves.size());
        std::vector<std::int32_t> firstMoves(tools.items.size(), lastMove);
        for (std::int32_t i = lastMove - 1; i >= 0; --i)
            if (const std::uint64_t tool = moves.moves[i].move->GetParameters().cutToolIndex; tool < firstMoves.size())
                firstMoves[tool] = i;
        for (auto tool = static_cast<std::int32_t>(tools.items.size()) - 1; tool >= 0; --tool)
        {
            lastMove = std::min(lastMove, firstMoves[tool]);
            auto& changes = behaviors.tools[tool].changes;
            if (changes.empty() || changes.begin()->first > lastMove)
                changes.emplace(lastMove, changes.empty() ? Behavior() : changes.begin()->second);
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
        if (count == 0 || count > toolCount || tool > toolCount - count || move < firstMove || move > moveCount ||
            times == 0 || times > (kMostTools - repeated) / count ||
            (step > 0 && times - 1 > (moveCount - move) / step) || earlier != repeated)
            return false;
        repeated += times * count;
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
        ApplyChanges();
        CheckStored(m_simulation.GetToolList().GetCount() == m_stored.tools.items.size() &&
                    m_parameterChanges.rbegin()->first <= m_simulation.GetMoveList().GetCount() &&
                    m_behaviorChanges.empty() && m_nextEvent == m_stored.events.items.size() &&
                    m_nextRestorePoint == GetRestorePoints().end()); // nothing happens after the last move
        m_simulation.GetRepeatedTools().GrowTo(m_repeatedTools.all, RepeatedToolList::kAll);
        m_simulation.GetWireMoveStatistics().SetFlags(m_stored.wireMoves.flags);
        return std::move(m_simulation);
    }

private:
    void TakeRepeatedTools()
    {
        std::vector<StoredEvent>& events = m_stored.events.items;
        const auto last = events.empty() ? SimulationEventPointer() : events.back().event;
        const auto* const repeated = dynamic_cast<const RepeatedToolsInFile*>(last.Get());
        if (!repeated)
            return;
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

        const std::vector<StoredEvent>& events = m_stored.events.items;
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
            const StoredEvent& event = m_stored.events.items.at(m_nextEvent++);
            CheckStored(event.moveIndex == m_simulation.GetMoveList().GetCount());
            m_simulation.AddEvent(event.event);
        }
        if (const auto repeated = m_repeatedTools.restorePoints.find(time);
            repeated != m_repeatedTools.restorePoints.end())
            m_simulation.GetRepeatedTools().GrowTo(m_repeatedTools.all, repeated->second);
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
            CheckStored(next != changes.begin());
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
            CheckStored(tool >= 0 && tool <= toolCount);
            m_simulation.SetToolBehavior(tool, behavior);
            return;
        }
        CheckStored(static_cast<std::size_t>(tool) < m_stored.tools.items.size());
        const StoredTool& stored = *m_stored.tools.items[tool];
        const auto restored = m_toolMaker.Make(stored.hostTool, tool, stored.customId);
        ApplyPartSwitches(*restored, behavior);
        m_simulation.AppendTool(restored, behavior);
    }

    StoredSimulationList& m_stored;
    std::map<std::uint64_t, Parameters> m_parameterChanges;
    std::multimap<std::int64_t, std::pair<std::int32_t, const Behavior*>> m_behaviorChanges; ///< by move, then tool
    ToolMaker m_toolMaker;
    ProgressSection m_progress;
    std::size_t m_nextEvent = 0;
    StoredRepeatedTools m_repeatedTools;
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
    CheckStored(nextMove <= simulation.GetMoveList().GetCount() && activeToolBase <= toolCount &&
                toolPositions.size() <= toolCount - activeToolBase);

    const auto isPossible = [toolCount](const auto& point)
    {
        const std::uint64_t base = point.second.activeToolBase;
        return base <= toolCount && point.second.lastToolPositions.size() <= toolCount - base;
    };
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

BOOST_CLASS_IMPLEMENTATION(Verifier::StoredMove, boost::serialization::object_serializable)
BOOST_CLASS_TRACKING(Verifier::StoredMove, boost::serialization::track_never)
BOOST_CLASS_VERSION(Verifier::StoredMoveList, 3)
BOOST_CLASS_VERSION(Verifier::StoredToolList, 2)
BOOST_CLASS_VERSION(Verifier::StoredEventList, 3)
BOOST_CLASS_VERSION(Verifier::StoredBehaviorHistory, 1)
BOOST_CLASS_VERSION(Verifier::StoredBehaviorMap, 2)
BOOST_CLASS_VERSION(Verifier::StoredWireMoves, 2)
BOOST_CLASS_VERSION(Verifier::StoredSimulationList, 2)
BOOST_CLASS_VERSION(Verifier::StoredPlayer, 5)
BOOST_CLASS_VERSION(Verifier::qdvSimulationPlayer::RestorePoint, 1)

namespace boost::serialization
{
using namespace Verifier;

template <class Archive>
void serialize(Archive& archive, qdvCollisionHandling::Tolerances& tolerances, unsigned int)
{
    auto& [flute, shaft, arbor, holder] = tolerances.m_parts;
    SerializeAll(
        archive, flute, shaft, arbor, holder, tolerances.m_rapid, tolerances.m_rapidAcceleration, tolerances.m_epsilon);
}

template <class Archive>
void serialize(Archive& archive, qdvCollisionHandling::SafetyDistances& distances, unsigned int)
{
    auto& [flute, shaft, arbor, holder] = distances.m_parts;
    SerializeAll(archive, flute, shaft, arbor, holder);
}

template <class Archive>
void serialize(Archive& archive, qdvTimeTrackedParameters& parameters, unsigned int)
{
    std::apply([&archive](auto&... values) { SerializeAll(archive, values...); }, GetValues(parameters));
}

template <class Archive>
void serialize(Archive& archive, qdvSimulationPlayer::RestorePoint& point, unsigned int version)
{
    SerializeAll(archive, point.activeToolBase, point.lastToolPositions);
    if (version == 0)
        KeepActiveTools(point.activeToolBase, point.lastToolPositions);
}

/// In the oldest files the player has the whole simulation.
template <class Archive>
void LoadOldPlayer(Archive& archive, StoredPlayer& player, unsigned int version)
{
    StoredSimulationList simulation;
    std::vector<OldToolEntry> tools;
    SerializeAll(archive, simulation.moves.moves, tools, player.nextMove, player.activeToolBase,
        simulation.events.items, When(version == 1, simulation.behaviors));
    simulation.TakePresentParameters(archive);
    for (const auto& [tool, position] : tools)
    {
        simulation.tools.items.push_back(tool);
        player.toolPositions.push_back(position);
    }
    KeepActiveTools(player.activeToolBase, player.toolPositions);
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
    if (version < kFirstWithoutOldTools)
        KeepActiveTools(player.activeToolBase, player.toolPositions);

    auto& points = player.restorePoints;
    StoredRestorePoints<qdvSimulationPlayer::RestorePoint> stored{
        points, {}, points.empty() ? -1 : points.rbegin()->first};
    stored.Serialize(archive, GetForm(version, 3, 5));
    points = std::move(stored.points);
}
} // namespace boost::serialization

namespace Verifier
{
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
    if (stored->behaviors.isMoveByMove)
        stored->AddMissingBehaviors();
    return [stored, progress = archive.GetProgress()](StoredPlayer& player, std::int64_t currentTime)
    {
        stored->KeepRestorePoints(player, currentTime);
        std::erase_if(player.restorePoints,
            [&](const auto& point) { return !stored->moves.restorePoints.points.contains(point.first); });
        return SimulationBuilder(*stored, progress).Build();
    };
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
