/*
 * Turns a simulation into an image that can be archived, and reads such an image back. The
 * constructor copies the lists, then walks a copy of the simulation back in time to record how
 * long each list was at earlier restore points. A restore point is thus a set of counts under one
 * time, spread over the parts. LoadSimulationList fills in what old files lack, but
 * KeepRestorePoints is left to the caller, as it needs the player and the current time.
 */
#include "qdVerifierCore/src/persistence/StoredSimulationList.h"

#include "qdVerifierCore/src/persistence/StoredPlayer.h"

namespace Verifier
{
namespace
{
/// Whether nothing of it was taken back later; files can't tell of that. Lists that share an item share all before.
bool IsBeginning(const qdvSimulationList& then, const qdvSimulationList& now)
{
    // An empty list begins any other. Otherwise the last earlier item must stand at the same index
    // now: with 3 items then and 5 now, item 2 is compared. The length is tested first, so
    // `isSame` never reads past the later list.
    const auto isBeginning = [](std::uint64_t count, std::uint64_t laterCount, const auto& isSame)
    { return count == 0 || (count <= laterCount && isSame(count - 1)); };
    const auto events = then.GetEventList().GetItems();
    const auto laterEvents = now.GetEventList().GetItems();
    // Moves and tools are compared by address, so an equal move that was simulated again after a
    // step back counts as another one.
    return isBeginning(then.GetMoveList().GetCount(), now.GetMoveList().GetCount(),
               [&](auto last)
               { return &then.GetMoveList().GetMoveUnsafe(last) == &now.GetMoveList().GetMoveUnsafe(last); }) &&
           isBeginning(then.GetToolList().GetCount(), now.GetToolList().GetCount(),
               [&](auto last) { return &then.GetToolList().GetTool(last) == &now.GetToolList().GetTool(last); }) &&
           isBeginning(events.size(), laterEvents.size(),
               [&](auto last) { return events[last].event == laterEvents[last].event; }) &&
           now.GetRepeatedTools().HasGrownFrom(then.GetRepeatedTools());
}
} // namespace

StoredSimulationList::StoredSimulationList(qdVerifierBOArchive& archive, const qdvSimulationList& simulation)
    : parameters(simulation.GetParameterList()), wireMoves(simulation.GetWireMoveStatistics().GetFlags())
{
    const qdvMoveList& moveList = simulation.GetMoveList();
    for (std::uint64_t i = 0; i < moveList.GetCount(); ++i)
        moves.moves.push_back({&moveList.GetMoveUnsafe(i)});
    for (std::uint64_t i = 0; i < simulation.GetToolList().GetCount(); ++i)
        tools.items.push_back(misc::MakeAutoPointer<StoredTool>(simulation.GetToolList().GetTool(i)));
    for (const IndexedReplayEvent& event : simulation.GetEventList().GetItems())
        events.items.push_back({event.moveIndex, event.event});
    // Repeated tools go into the file as one more event behind the last move. The restore points
    // of the events don't count it, because they take their sizes from the simulation.
    if (const auto repeated = simulation.GetRepeatedTools().GetItems(); !repeated.empty())
    {
        repeatedTools =
            misc::MakeAutoPointer<RepeatedToolsInFile>(StoredRepeatedTools{{repeated.begin(), repeated.end()}, {}, {}});
        if (simulation.HasToolsWithSeveralIds())
            repeatedTools->value.customIds = simulation.GetCustomToolIds();
        events.items.push_back({moveList.GetCount(), repeatedTools});
    }
    const auto& histories = simulation.GetAdditionalToolData().GetToolBehaviors().GetAll();
    for (std::size_t tool = 0; tool < histories.size(); ++tool)
        for (const auto& [moveIndex, behavior] : histories[tool])
            behaviors.tools[tool].changes.emplace(static_cast<std::int32_t>(moveIndex), behavior);
    // Needs `repeatedTools` from above, or their counts would be missing from the restore points.
    if (archive.savesRestorePoints)
        AddRestorePoints(simulation);
    // Runs after the restore points, which bring behaviors of their own. A flag that was set
    // before stays set.
    archive.savesAddedMaterial |= behaviors.AddMaterial();
}

/// Steps back through all past restore points.
void StoredSimulationList::AddRestorePoints(const qdvSimulationList& present)
{
    const auto past = present.GetMoveList().GetPastRestoreTimes();
    qdvSimulationList simulation = present;
    // Goes from the last time to the first, as each Restore continues from the state in which the
    // one before left the copy.
    for (const std::int64_t time : std::vector(past.rbegin(), past.rend()))
    {
        simulation.Restore(time);
        // A count alone can't tell which items it means. If 5 moves were cut to 3 and others
        // followed, the first 5 of today aren't those of then, and the point is dropped.
        if (IsBeginning(simulation, present))
            AddRestorePoint(time, simulation);
    }
}

void StoredSimulationList::AddRestorePoint(std::int64_t time, const qdvSimulationList& then)
{
    const std::uint64_t moveCount = then.GetMoveList().GetCount();
    moves.restorePoints.Add(time, static_cast<std::int32_t>(moveCount));
    tools.restorePoints.Add(time, static_cast<std::int32_t>(then.GetToolList().GetCount()));
    events.restorePoints.Add(time, static_cast<std::int32_t>(then.GetEventList().GetItems().size()));
    if (repeatedTools)
        repeatedTools->value.restorePoints.emplace(time, then.GetRepeatedTools().CountTools());
    parameters.AddRestorePoint(time, moveCount, then.GetParameterList().GetCurrentParameters());
    const auto& histories = then.GetAdditionalToolData().GetToolBehaviors().GetAll();
    // A tool without changes at that time gets no entry. One with changes at moves 0 and 12 gets
    // the count 2, the move 12 and the behavior from there.
    for (std::size_t tool = 0; tool < histories.size(); ++tool)
        if (const auto& changes = histories[tool]; !changes.empty())
            behaviors.tools[tool].restorePoints.Add(
                time, {changes.size(), static_cast<std::int32_t>(changes.back().first), changes.back().second});
}

void StoredSimulationList::TakePresentParameters(const misc::qdBIBoostArchive& archive)
{
    // The cast isn't checked at run time: the archive must be a qdVerifierBIArchive. Without
    // present parameters the list keeps its own.
    if (const auto* const present = static_cast<const qdVerifierBIArchive&>(archive).presentParameters)
        parameters.current = *present;
}

void StoredSimulationList::KeepRestorePoints(StoredPlayer& player, std::int64_t currentTime)
{
    // The points of the moves are the measure, and the other parts are only asked. With a current
    // time of 20, a point at 20 can stay and one at 30 goes.
    std::erase_if(moves.restorePoints.points,
        [&](const auto& point)
        {
            const std::int64_t time = point.first;
            const auto toolCount = tools.restorePoints.points.find(time);
            return time > currentTime || toolCount == tools.restorePoints.points.end() ||
                   !events.restorePoints.points.contains(time) || !parameters.HasRestorePoint(time) ||
                   !behaviors.HasRestorePoint(time, toolCount->second) || !player.restorePoints.contains(time);
        });
    // Must come second, when the points of the moves are final.
    std::erase_if(
        player.restorePoints, [this](const auto& point) { return !moves.restorePoints.points.contains(point.first); });
}

void StoredSimulationList::AddMissingBehaviors()
{
    auto lastMove = static_cast<std::int32_t>(moves.moves.size());
    // The number of moves stands for a tool that no move uses.
    std::vector<std::int32_t> firstMoves(tools.items.size(), lastMove);
    // Runs backwards, so the earliest use is written last and remains. Moves with a tool index
    // outside the list are passed over.
    for (std::int32_t i = lastMove - 1; i >= 0; --i)
        if (const std::uint64_t tool = moves.moves[i].move->GetParameters().cutToolIndex; tool < firstMoves.size())
            firstMoves[tool] = i;
    for (auto tool = static_cast<std::int32_t>(tools.items.size()) - 1; tool >= 0; --tool)
    {
        // No tool may come later than its successors. First uses at 0, never and 6 among 10 moves
        // give 0, 6 and 6.
        lastMove = std::min(lastMove, firstMoves[tool]);
        auto& changes = behaviors.tools[tool].changes;
        // A tool needed at move 4 whose first change is at 9 gets that behavior at 4 already; one
        // without changes gets a default behavior.
        if (changes.empty() || changes.begin()->first > lastMove)
            changes.emplace(lastMove, changes.empty() ? VerifierUtil::qdvToolBehavior() : changes.begin()->second);
        lastMove = std::min(lastMove, changes.begin()->first);
    }
}
} // namespace Verifier

BOOST_CLASS_VERSION(Verifier::WireMoveStatistics::Flags, 2)
BOOST_CLASS_VERSION(Verifier::StoredSimulationList, 2)

namespace boost::serialization
{
using namespace Verifier;

template <class Archive>
void serialize(Archive& archive, WireMoveStatistics::Flags& flags, unsigned int version)
{
    SerializeAll(archive, When(version >= 2, flags.smallCircleDetected), flags.stronglyTilted, flags.alwaysVertical,
        flags.otherMoveSeen, flags.wireMoveSeen);
}

template <class Archive>
void serialize(Archive& archive, StoredSimulationList& list, unsigned int version)
{
    SerializeAll(archive, list.moves, list.tools, list.events, list.behaviors);
    // Saving uses the present class version and so always writes the parameters. The other branch
    // is compiled for loading only.
    if (version >= 1)
        archive& list.parameters;
    else if constexpr (Archive::is_loading::value)
        list.TakePresentParameters(archive);
    archive& list.wireMoves;
}
} // namespace boost::serialization

namespace Verifier
{
void SaveSimulationList(qdVerifierBOArchive& archive, const StoredSimulationList& list)
{
    archive << list;
}

StoredSimulationList LoadSimulationList(qdVerifierBIArchive& archive)
{
    StoredSimulationList list;
    archive >> list;
    // Needs the moves, tools and behaviors together, so it waits until the whole list is read.
    if (list.behaviors.isMoveByMove)
        list.AddMissingBehaviors();
    return list;
}
} // namespace Verifier
