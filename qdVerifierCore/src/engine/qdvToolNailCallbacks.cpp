/*
 * Builds the table that tells the simulation whom to call for each nail that a tool cuts or
 * checks. The wishes of all followers are collected into a set of features and compared with those
 * the table was built for. Only if they differ is pending work finished and the table filled
 * again, so asking before each move costs little.
 */
#include "qdVerifierCore/src/engine/qdvToolNailCallbacks.h"

#include "qdVerifierCore/src/chunks/qdvChunkCollisionCollector.h"
#include "qdVerifierCore/src/engagement/qdvCuttingResults.h"
#include "qdVerifierCore/src/engagement/qdvEngagementTracking.h"
#include "qdVerifierCore/src/engine/qdNotificationManager.h"
#include "qdVerifierCore/src/simulation/qdvMoveSimulation.h"
#include "qdVerifierCore/src/simulation/qdvRawNailAccess.h"
#include "qdVerifierCore/src/simulation/qdvRemovedVolumeTracking.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
const qdvAbstractNailCutCallbackForTool& qdvToolNailCallbacks::Configure(qdvWorkpiece& workpiece)
{
    // The values have to be in the order of the members of Features, as most are plain bools that
    // could be swapped unnoticed.
    const Features features{&workpiece, m_removedVolumes.HasMovesToMeasure(), m_engagement.HasMovesToMeasure(),
        m_cuttingResults.GetParts(), m_chunkCollisions.IsEnabled(), m_rawNails.IsOn(),
        qdDebugSettings::GetDebugCollisionPoints(),
        qdDebugSettings::GetDebugRemovedVolume() > 0};
    // The workpiece is compared, too, so another stock leads to a new table even if all switches
    // are the same.
    if (m_features == features)
        return m_table;

    // Has to come before the callbacks are cleared, since the delayed work still needs the old
    // ones.
    if (qdvMoveSimulation::HasPendingPostProcessing(workpiece))
    {
        qdvMoveSimulation::FlushPendingPostProcessing(workpiece);
        m_notifications.Notify(qdNotificationManager::CollisionsMaybeNotReported);
    }
    workpiece.FlushChanges(); // or the next move reports what earlier ones took
    m_features = features;
    m_table.ClearCallbacks();
    // The four places stand for the parts of the tool; volumes are measured only for the first.
    if (features.measuresRemovedVolumes)
        m_table.AddCallbacks(qdvNailCallbackKind::Cut, {&m_removedVolumes, nullptr, nullptr, nullptr});
    if (features.sendsNails)
    {
        m_rawNails.SetStock(workpiece);
        m_table.AddCallbacks(qdvNailCallbackKind::Cut, {&m_rawNails, &m_rawNails, &m_rawNails, &m_rawNails});
    }
    if (features.marksCollisions)
    {
        m_collisionPoints.SetStock(workpiece);
        m_table.AddCallbacks(qdvNailCallbackKind::Check,
            {&m_collisionPoints, &m_collisionPoints, &m_collisionPoints, &m_collisionPoints});
    }

    if (features.showsRemovedVolumes)
    {
        m_removedVolumePicture.SetStock(workpiece);
        m_table.AddCallbacks(qdvNailCallbackKind::Cut,
            {&m_removedVolumePicture, &m_removedVolumePicture, &m_removedVolumePicture, &m_removedVolumePicture});
    }

    // These also want what a check for collisions removes.
    std::array<qdvAbstractNailCallback*, 4> cuttingResults{};
    // Parts that nobody asked about get a null pointer: with {true, false, true, false}, only
    // places 0 and 2 are filled.
    for (std::size_t part = 0; part < cuttingResults.size(); ++part)
        cuttingResults[part] = features.reportsCuts[part] ? &m_cuttingResults : nullptr;
    for (const qdvNailCallbackKind kind : {qdvNailCallbackKind::Cut, qdvNailCallbackKind::Check})
    {
        if (features.measuresEngagement)
            m_table.AddCallbacks(kind, {&m_engagement, nullptr, nullptr, nullptr});
        m_table.AddCallbacks(kind, cuttingResults);
        if (features.collectsChunkCollisions)
            m_table.AddCallbacks(
                kind, {&m_chunkCollisions, &m_chunkCollisions, &m_chunkCollisions, &m_chunkCollisions});
    }
    return m_table;
}
} // namespace Verifier
