#pragma once

#include "qdVerifierCore/src/chunks/qdvChunkCollisionCollector.h"
#include "qdVerifierCore/src/collision/qdvCollisionPoints.h"
#include "qdVerifierCore/src/engagement/qdvCuttingResults.h"
#include "qdVerifierCore/src/engagement/qdvEngagementTracking.h"
#include "qdVerifierCore/src/engagement/qdvRemovedVolumePicture.h"
#include "qdVerifierCore/src/simulation/qdvNailCallbackTable.h"
#include "qdVerifierCore/src/simulation/qdvRawNailAccess.h"
#include "qdVerifierCore/src/simulation/qdvRemovedVolumeTracking.h"

#include <array>
#include <optional>

namespace Verifier
{
/// All who want to know what the host's moves do to the nails. Each reports on the moves that were simulated last: in
/// one run, or in all runs of a motion.
class MoveFollowers
{
public:
    explicit MoveFollowers(const qdvSimulationList& simulation);

    qdvRemovedVolumeTracking removedVolumes;
    qdvEngagementTracking engagement;
    qdvCuttingResults cuttingResults;
    qdvChunkCollisionCollector chunkCollisions;
    qdvRawNailAccess rawNails;

    void SetStock(const qdvWorkpiece& stock);

    /// Every move that the host hands in, also one that is never simulated because it can't reach the stock. Others are
    /// the last one of the simulation list.
    void AddMove(bool isOutsideStock, const qdvAdditionalMoveParameters& parameters);

    /// That many more moves are simulated: the next reports are about them, or also about them while reports are open.
    void Report(std::uint64_t count);
    void OpenReport();
    void CloseReport() { m_isReportOpen = false; }
    void DiscardPendingMoves();

    /// The table for the next moves.
    const qdvNailCallbackTable& Configure(qdvWorkpiece& workpiece);

private:
    struct Features
    {
        const qdvWorkpiece* workpiece;
        bool measuresEngagement;
        std::array<bool, 4> reportsCuts; ///< by part of the tool
        bool collectsChunkCollisions;
        bool sendsNails;
        bool marksCollisions;
        bool showsRemovedVolumes;

        bool operator==(const Features&) const = default;
    };

    void StartReport();
    Features FindFeatures(const qdvWorkpiece& workpiece) const;

    qdvCollisionPoints m_collisionPoints;
    qdvRemovedVolumePicture m_removedVolumePicture;
    bool m_isReportOpen = false;
    std::optional<Features> m_features; ///< of the table
    qdvNailCallbackTable m_table;
};
} // namespace Verifier
