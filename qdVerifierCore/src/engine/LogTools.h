#pragma once

#include "qdVerifierCore/src/tooltraces/qdvToolTrace.h"
#include "qdVerifierUtil/src/Declarations.h"
#include "tools/Declarations.h"

#include <cstdint>

/// Describes the host's tools in the log.
namespace Verifier
{
/// Logs the tool's kind and the host's number; with the setting `ToolLog` also all of its dimensions.
void LogTool(const cadcam::qdTool* tool, std::int32_t customId);

/// With the setting `DebugToolBehavior`, logs what the parts of a tool do from now on. An index below 0 means all
/// tools.
void LogToolBehavior(std::int32_t toolIndex, const VerifierUtil::qdvToolBehavior& behavior);

struct LoggedCut
{
    std::uint64_t moveCount; ///< number of moves in the simulation, including this one
    float moveId;
    std::uint64_t toolIndex;
    std::int32_t toolId;           ///< the host's number
    qdvToolTrace::Frame toolPlace; ///< position before the move
    bool isOutsideStock;
};

/// Logs a move, with the setting `CutLog`.
void LogCut(const qdvToolTrace& trace, const LoggedCut& cut);
} // namespace Verifier
