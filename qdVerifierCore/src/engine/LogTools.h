#pragma once

#include "qdVerifierCore/src/tooltraces/qdvToolTrace.h"
#include "qdVerifierUtil/src/Declarations.h"
#include "tools/Declarations.h"

#include <cstdint>

/// What the host's tools are and do, for the log.
namespace Verifier
{
/// The tool's family and the host's number; with the setting ToolLog all of its measures, too.
void LogTool(const cadcam::qdTool* tool, std::int32_t customId);

/// With the setting DebugToolBehavior, what the parts of a tool do from now on; below 0 that of all tools.
void LogToolBehavior(std::int32_t toolIndex, const VerifierUtil::qdvToolBehavior& behavior);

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
