#pragma once

#include "qdVerifierCore/src/persistence/qdVerifierBIArchive.h"
#include "qdVerifierCore/src/persistence/qdVerifierBOArchive.h"
#include "qdVerifierCore/src/state/qdvSimulationPlayer.h"

#include <functional>

namespace Verifier
{
/// What the moves are worth in the host's display: when they are written, when they are read, and when the simulation
/// is made of them.
constexpr std::uint64_t kMoveSteps = 50;

/// Tools, moves and all that the host changed between them. The restore points after the present one stay behind, and
/// all of them unless the archive is told to save them. What is returned saves it all; the archive must learn what is
/// in it before it gets the first behavior of a tool.
std::function<void()> PrepareSimulationList(qdVerifierBOArchive& archive, const qdvSimulationList& simulation);

/// How far a simulation has come. It is loaded before the simulation that it belongs to.
struct StoredPlayer
{
    StoredPlayer() = default;
    StoredPlayer(const qdvSimulationPlayer& player, const qdvSimulationList& simulation);

    /// Throws when the simulation doesn't reach that far.
    void CheckFor(const qdvSimulationList& simulation) const;

    /// After `CheckFor`, with the player's own simulation.
    void RestoreTo(qdvSimulationPlayer& player) const;

    std::uint64_t nextMove = 0;
    std::uint64_t activeToolBase = 0;
    std::vector<MATH::Frame<float>> toolPositions;                           ///< of the active tools
    std::map<std::int64_t, qdvSimulationPlayer::RestorePoint> restorePoints; ///< the same as in the simulation
    misc::qdAutoPointer<qdvSimulationList> simulation;                       ///< which the oldest files have here
};
void SavePlayer(qdVerifierBOArchive& archive, const StoredPlayer& player);
StoredPlayer LoadPlayer(qdVerifierBIArchive& archive);

/// Makes the simulation when the file was read: only at its end it tells at which restore point everything stands.
/// Points that a part of the simulation or its player doesn't know are left out of both.
using SimulationMaker = std::function<qdvSimulationList(StoredPlayer& player, std::int64_t currentTime)>;
SimulationMaker LoadSimulationList(qdVerifierBIArchive& archive);
} // namespace Verifier
