#pragma once

#include "qdVerifierCore/src/persistence/qdVerifierBIArchive.h"
#include "qdVerifierCore/src/persistence/qdVerifierBOArchive.h"
#include "qdVerifierCore/src/state/qdvSimulationPlayer.h"

namespace Verifier
{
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
} // namespace Verifier
