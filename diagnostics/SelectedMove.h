#pragma once

#include "qdVerifierCore/src/state/qdvTimeTrackedParameters.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"

namespace Verifier
{
class qdvEngine;

/// All that held for a move. It stays good until the next call of the host.
struct SelectedMove
{
    /// An index behind the last move gives that one. There must be one.
    SelectedMove(const qdvEngine& engine, std::int64_t wantedIndex);

    const qdvEngine& engine;
    std::int64_t index;
    const qdvToolMove& move;
    const qdvToolTrace& trace;
    const qdvTool& tool;
    const VerifierUtil::qdvToolBehavior& behavior;
    const qdvTimeTrackedParameters& parameters;

    /// What its simulation told. None unless the setting DebugVerificationResults was on.
    const VerifierUtil::VerificationResult* result;

    bool IsRapid() const { return move.GetParameters().isRapid; }
    bool HasCollided(qdvToolElementType part) const;
};
} // namespace Verifier
