#pragma once

#include "foundation/qdstring.h"

#include <source_location>

namespace Verifier
{
/// Writes a line with the place that it comes from: to the log file, or else to the debug output of the engine that
/// works on this thread.
void LogMessage(const misc::qdstring& message, const std::source_location& place = std::source_location::current());

/// Without the folders.
const char* GetSourceFileName(const char* path);
} // namespace Verifier
