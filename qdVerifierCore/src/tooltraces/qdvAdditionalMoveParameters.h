#pragma once

#include "foundation/qdstring.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

#include <cstdint>

namespace Verifier
{
/// The host's options for a move: the engine keeps a record for the next move, and each move gets a copy.
struct qdvAdditionalMoveParameters
{
    std::int32_t moveNumber = -1; ///< counts the moves of the list
    float moveId = 0;             ///< the host's name for the move
    misc::qdstring description;
    std::int64_t cutToolIndex = -1; ///< in the list of all tools
    std::int32_t operation = -1;
    bool isRapid = false;
    bool hasAutomaticTurning = true; ///< the engine decides whether the move turns
    bool isTurning = false;          ///< the host's decision otherwise

    void SetTurningDecision(VerifierUtil::TurningSpindleMode mode)
    {
        hasAutomaticTurning = mode == VerifierUtil::TURNING_SPINDLE_AUTO_SELECT;
        isTurning = mode == VerifierUtil::TURNING_SPINDLE_ON;
    }

    void EnableEngagementTracking(bool enable) { m_tracksEngagement = enable; }
    bool IsEngagementTrackingEnabled() const { return m_tracksEngagement; }
    void EnableVolumeTracking(bool enable) { m_tracksVolume = enable; }
    bool IsVolumeTrackingEnabled() const { return m_tracksVolume; }

private:
    bool m_tracksEngagement = false;
    bool m_tracksVolume = false;
};
} // namespace Verifier
