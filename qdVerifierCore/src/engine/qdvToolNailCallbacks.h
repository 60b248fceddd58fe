#pragma once

#include "qdVerifierCore/src/simulation/qdvAbstractNailCutCallbackForTool.h"

#include <optional>

namespace Verifier
{
class qdNotificationManager;
class qdvRemovedVolumeTracking;
class qdvWorkpiece;

/// Lets those follow the simulation that want to know what it does to the nails.
class qdvToolNailCallbacks
{
public:
    qdvToolNailCallbacks(qdvRemovedVolumeTracking& removedVolumes, qdNotificationManager& notifications)
        : m_removedVolumes(removedVolumes), m_notifications(notifications)
    {
    }

    struct Features
    {
        const qdvWorkpiece* workpiece;
        bool measuresRemovedVolumes;

        friend bool operator==(const Features&, const Features&) = default;
    };

    /// The table for the next moves. What is delayed belongs to those who follow now, so it is finished before a
    /// change.
    const qdvAbstractNailCutCallbackForTool& Configure(const Features& features, qdvWorkpiece& workpiece);

private:
    qdvRemovedVolumeTracking& m_removedVolumes;
    qdNotificationManager& m_notifications;
    std::optional<Features> m_features; ///< of the table
    qdvAbstractNailCutCallbackForTool m_table;
};
} // namespace Verifier
