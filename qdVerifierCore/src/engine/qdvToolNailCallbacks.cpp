#include "qdVerifierCore/src/engine/qdvToolNailCallbacks.h"

#include "qdVerifierCore/src/engine/qdNotificationManager.h"
#include "qdVerifierCore/src/simulation/qdvMoveSimulation.h"
#include "qdVerifierCore/src/simulation/qdvRemovedVolumeTracking.h"

namespace Verifier
{
const qdvAbstractNailCutCallbackForTool& qdvToolNailCallbacks::Configure(
    const Features& features, qdvWorkpiece& workpiece)
{
    if (m_features == features)
        return m_table;

    if (qdvMoveSimulation::HasPendingPostProcessing(workpiece))
    {
        qdvMoveSimulation::FlushPendingPostProcessing(workpiece);
        m_notifications.Notify(qdNotificationManager::CollisionsMaybeNotReported);
    }
    m_features = features;
    m_table.ClearCallbacks();
    if (features.measuresRemovedVolumes)
        m_table.AddCallbacks(qdvNailCallbackKind::Cut, {&m_removedVolumes, nullptr, nullptr, nullptr});
    return m_table;
}
} // namespace Verifier
