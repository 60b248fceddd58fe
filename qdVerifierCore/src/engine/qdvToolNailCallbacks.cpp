#include "qdVerifierCore/src/engine/qdvToolNailCallbacks.h"

#include "qdVerifierCore/src/simulation/qdvMoveSimulation.h"
#include "qdVerifierCore/src/simulation/qdvRemovedVolumeTracking.h"

namespace Verifier
{
const qdvAbstractNailCutCallbackForTool& qdvToolNailCallbacks::Configure(
    const Features& features, qdvWorkpiece& workpiece)
{
    if (m_features == features)
        return m_table;

    // QD_NOT_BUILT_YET: the notification that the next collisions may not be reported
    qdvMoveSimulation::FlushPendingPostProcessing(workpiece);
    m_features = features;
    m_table.ClearCallbacks();
    if (features.measuresRemovedVolumes)
        m_table.AddCallbacks(qdvNailCallbackKind::Cut, {&m_removedVolumes, nullptr, nullptr, nullptr});
    return m_table;
}
} // namespace Verifier
