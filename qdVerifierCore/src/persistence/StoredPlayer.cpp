/*
 * Keeps how far a player has come: the next move, the positions of the active tools and the
 * restore points. The constructor takes a snapshot of a player for saving. LoadPlayer reads the
 * data before the simulation is known, so its numbers are unchecked until CheckFor compares them
 * with one; RestoreTo may only follow after that. Player versions 0 and 1 contain the simulation
 * itself, which LoadOldPlayer rebuilds while reading.
 */
#include "qdVerifierCore/src/persistence/StoredPlayer.h"

#include "qdVerifierCore/src/persistence/RestoreSimulation.h"
#include "qdVerifierCore/src/persistence/StoredSimulationList.h"

#include <ranges>

namespace Verifier
{
namespace
{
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
    // With a base of 2 and five positions, three remain and the first is that of tool 2. A base
    // beyond the end empties the list, where the plain offset would leave the range.
    positions.erase(positions.begin(), positions.begin() + std::min<std::uint64_t>(activeToolBase, positions.size()));
}
} // namespace

StoredPlayer::StoredPlayer(const qdvSimulationPlayer& player, const qdvSimulationList& simulation)
    : nextMove(player.GetNextMoveToSimulate()), activeToolBase(player.GetActiveToolBase())
{
    // Entry i belongs to tool activeToolBase + i, which RestoreTo relies on.
    for (std::uint64_t tool = activeToolBase; tool < simulation.GetToolList().GetCount(); ++tool)
        toolPositions.push_back(player.GetActiveToolPos(tool));
}

void StoredPlayer::CheckFor(const qdvSimulationList& simulation) const
{
    const std::uint64_t toolCount = simulation.GetToolList().GetCount();
    // The base is compared first because the subtraction is unsigned: 3 tools less a base of 5
    // would wrap to a huge number and let any size pass.
    CheckStored(nextMove <= simulation.GetMoveList().GetCount() && activeToolBase <= toolCount &&
                toolPositions.size() <= toolCount - activeToolBase);

    const auto isPossible = [toolCount](const auto& point)
    {
        const std::uint64_t base = point.second.activeToolBase;
        return base <= toolCount && point.second.lastToolPositions.size() <= toolCount - base;
    };
    // Both sides must have the same times in the same order, since the player and the simulation
    // go back together.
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
    // Begins from a reset player and makes the points in rising order of time. The tools of a
    // point are set before it is created, and the present state comes last so that no point's
    // tools remain.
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

BOOST_CLASS_VERSION(Verifier::StoredPlayer, 5)
BOOST_CLASS_VERSION(Verifier::qdvSimulationPlayer::RestorePoint, 1)

namespace boost::serialization
{
using namespace Verifier;

template <class Archive>
void serialize(Archive& archive, qdvSimulationPlayer::RestorePoint& point, unsigned int version)
{
    SerializeAll(archive, point.activeToolBase, point.lastToolPositions);
    if (version == 0)
        KeepActiveTools(point.activeToolBase, point.lastToolPositions);
}

/// In the oldest files the player has the whole simulation.
void LoadOldPlayer(misc::qdBIBoostArchive& archive, StoredPlayer& player, unsigned int version)
{
    StoredSimulationList simulation;
    std::vector<OldToolEntry> tools;
    SerializeAll(archive, simulation.moves.moves, tools, player.nextMove, player.activeToolBase,
        simulation.events.items, When(version == 1, simulation.behaviors));
    // These files have no parameters of their own, so the ones loaded earlier serve for the whole
    // simulation.
    simulation.TakePresentParameters(archive);
    for (const auto& [tool, position] : tools)
    {
        simulation.tools.items.push_back(tool);
        player.toolPositions.push_back(position);
    }
    KeepActiveTools(player.activeToolBase, player.toolPositions);
    // Version 0 has no behaviors and version 1 may lack some, so the gaps are filled before the
    // simulation is rebuilt.
    simulation.AddMissingBehaviors();
    player.simulation = misc::MakeAutoPointer<qdvSimulationList>(RestoreSimulation(simulation));
}

template <class Archive>
void serialize(Archive& archive, StoredPlayer& player, unsigned int version)
{
    // Saving uses the present version, so the old layout needs code for loading only.
    if constexpr (Archive::is_loading::value)
        if (constexpr unsigned int kFirstWithoutSimulation = 2; version < kFirstWithoutSimulation)
            return LoadOldPlayer(archive, player, version);

    constexpr unsigned int kFirstWithoutOldTools = 4;
    SerializeAll(archive, player.nextMove, player.activeToolBase, player.toolPositions);
    if (version < kFirstWithoutOldTools)
        KeepActiveTools(player.activeToolBase, player.toolPositions);

    // The last time is stored behind the points, and loading cuts off what lies after it; -1 means
    // that there are none. Version 2 has no points, and versions 3 and 4 have them with 32-bit
    // times.
    auto& points = player.restorePoints;
    StoredRestorePoints<qdvSimulationPlayer::RestorePoint> stored{
        points, {}, points.empty() ? -1 : points.rbegin()->first};
    stored.Serialize(archive, version >= 3, version >= 5);
    points = std::move(stored.points);
}
} // namespace boost::serialization

namespace Verifier
{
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
