#pragma once

#include "qdVerifierCore/src/persistence/StoredBehaviorMap.h"
#include "qdVerifierCore/src/persistence/StoredLists.h"
#include "qdVerifierCore/src/persistence/StoredParameterList.h"
#include "qdVerifierCore/src/state/WireMoveStatistics.h"

namespace Verifier
{
/// Tools, moves and all that the host changed between them, in the order of the file.
struct StoredSimulationList
{
    StoredSimulationList() = default;

    /// The restore points after the present one stay behind, and all of them unless the archive is told to save them.
    /// The archive learns here what it must know before it gets the first behavior of a tool.
    StoredSimulationList(qdVerifierBOArchive& archive, const qdvSimulationList& simulation);

    /// Files that don't tell with which parameters their moves were simulated get the host's present ones.
    void TakePresentParameters(const misc::qdBIBoostArchive& archive);

    /// Leaves out the restore points that a part of the simulation or its player doesn't know, and later ones than the
    /// present, which only the end of a file tells.
    void KeepRestorePoints(StoredPlayer& player, std::int64_t currentTime);

    /// The oldest files don't tell how every tool behaves. Such a tool comes when it or a later one is needed.
    void AddMissingBehaviors();

    StoredMoveList moves;
    StoredToolList tools;
    StoredEventList events;
    misc::qdAutoPointer<RepeatedToolsInFile> repeatedTools; ///< among the events, if there are any
    StoredBehaviorMap behaviors;
    StoredParameterList parameters;
    WireMoveStatistics::Flags wireMoves;

private:
    void AddRestorePoints(const qdvSimulationList& present);
    void AddRestorePoint(std::int64_t time, const qdvSimulationList& then);
};

void SaveSimulationList(qdVerifierBOArchive& archive, const StoredSimulationList& list);
StoredSimulationList LoadSimulationList(qdVerifierBIArchive& archive);
} // namespace Verifier
