#pragma once

#include "foundation/streams/qdMemoryIOStream.h"
#include "tools/Declarations.h"

#include <string_view>

namespace Verifier
{
/// Writes all that a file keeps of a tool, and shows it; nothing for a tool of the host's own kind.
std::string_view DescribeTool(const cadcam::qdTool* tool, misc::qdMemoryIOStream& stream);

/// Whether a file would keep the same of both.
bool AreEqual(const cadcam::qdTool& a, const cadcam::qdTool& b);
} // namespace Verifier
