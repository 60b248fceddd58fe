#pragma once

#include "qdVerifierCore/src/collision/qdvCollisionPoints.h"
#include "qdVerifierCore/src/engagement/qdvRemovedVolumePicture.h"
#include "qdVerifierCore/src/simulation/qdvAbstractNailCutCallbackForTool.h"

#include <array>
#include <optional>

namespace Verifier
{
class qdNotificationManager;
class qdvChunkCollisionCollector;
class qdvCuttingResults;
class qdvEngagementTracking;
class qdvRawNailAccess;
class qdvRemovedVolumeTracking;
class qdvWorkpiece;

/// Lets those follow the simulation that want to know what it does to the nails.
class qdvToolNailCallbacks
{
public:
    qdvToolNailCallbacks(qdvRemovedVolumeTracking& removedVolumes, qdvEngagementTracking& engagement,
        qdvCuttingResults& cuttingResults, qdvChunkCollisionCollector& chunkCollisions, qdvRawNailAccess& rawNails,
        qdNotificationManager& notifications)
        : m_removedVolumes(removedVolumes),
          m_engagement(engagement),
          m_cuttingResults(cuttingResults),
          m_chunkCollisions(chunkCollisions),
          m_rawNails(rawNails),
          m_notifications(notifications)
    {
    }

    /// The table for the next moves. What is delayed belongs to those who follow now, so it is finished before a
    /// change.
    const qdvAbstractNailCutCallbackForTool& Configure(qdvWorkpiece& workpiece);

private:
    struct Features
    {
        const qdvWorkpiece* workpiece;
        bool measuresRemovedVolumes;
        bool measuresEngagement;
        std::array<bool, 4> reportsCuts; ///< by part of the tool
        bool collectsChunkCollisions;
        bool sendsNails;
        bool marksCollisions;
        bool showsRemovedVolumes;

        friend bool operator==(const Features&, const Features&) = default;
    };

    qdvRemovedVolumeTracking& m_removedVolumes;
    qdvEngagementTracking& m_engagement;
    qdvCuttingResults& m_cuttingResults;
    qdvChunkCollisionCollector& m_chunkCollisions;
    qdvRawNailAccess& m_rawNails;
    qdNotificationManager& m_notifications;
    qdvCollisionPoints m_collisionPoints;
    qdvRemovedVolumePicture m_removedVolumePicture;
    std::optional<Features> m_features; ///< of the table
    qdvAbstractNailCutCallbackForTool m_table;
};
} // namespace Verifier
