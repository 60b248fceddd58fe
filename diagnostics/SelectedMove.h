#pragma once

#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"

namespace Verifier
{
class qdvEngine;

/// What the windows show of a move. It stays good until the next call of the host.
struct SelectedMove : qdvListedMove
{
    /// An index behind the last move gives that one. There must be one.
    SelectedMove(const qdvEngine& engine, std::int64_t wantedIndex);

    const qdvEngine& engine;
    const qdvToolTrace& trace;

    /// What its simulation told. None unless the setting DebugVerificationResults was on.
    const VerifierUtil::VerificationResult* result;

    bool IsRapid() const { return move.GetParameters().isRapid; }
    bool HasCollided(qdvToolElementType part) const;
};
} // namespace Verifier
