#pragma once

#include <cstdint>

namespace cadcam
{
class qdTool;
}

namespace VerifierUtil
{
struct qdvToolBehavior;
}

/// What the host sets about tools, for the log.
namespace Verifier
{
/// The tool's family and the host's number; with the setting ToolLog all of its measures, too.
void LogTool(const cadcam::qdTool* tool, std::int32_t customId);

/// With the setting DebugToolBehavior, what the parts of a tool do from now on; below 0 that of all tools.
void LogToolBehavior(std::int32_t toolIndex, const VerifierUtil::qdvToolBehavior& behavior);
} // namespace Verifier
