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
/// All objects that measure what moves do to the nails: removed volumes, engagement, chunks that are hit, and the
/// host's nail callbacks. Their reports are about the last call that has simulated moves.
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

    /// Must be called for each move that the host hands in. `move` is null if it can't reach the stock and isn't
    /// simulated.
    void AddMove(qdvToolMove* move, const qdvAdditionalMoveParameters& parameters);

    /// Announces that `count` more moves will be simulated. The next reports are about these; while reports are open,
    /// they are added to the present ones.
    void Report(std::uint64_t count);
    void OpenReport();
    void CloseReport() { m_isReportOpen = false; }
    void DiscardPendingMoves();

    /// Returns the callbacks for the next moves.
    const qdvNailCallbackTable& Configure(qdvWorkpiece& workpiece);

private:
    struct Features
    {
        const qdvWorkpiece* workpiece;
        bool measuresEngagement;
        std::array<bool, 4> reportsCuts; ///< for each part of the tool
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
    std::optional<Features> m_features; ///< features for which the table was made
    qdvNailCallbackTable m_table;
};
} // namespace Verifier
