#pragma once

#include "qdVerifierCore/src/tooltraces/qdvToolTrace.h"

#include <cstdint>

namespace Verifier
{
struct LoggedCut
{
    std::uint64_t moveCount; ///< of the simulation, this move included
    float moveId;
    std::uint64_t toolIndex;
    std::int32_t toolId;           ///< the host's
    qdvToolTrace::Frame toolPlace; ///< before the move
    bool isOutsideStock;
};

/// Tells the log about a move, with the setting CutLog.
void LogCut(const qdvToolTrace& trace, const LoggedCut& cut);
} // namespace Verifier
