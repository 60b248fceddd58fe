#pragma once

#include "foundation/qdstring.h"

#include <iosfwd>
#include <source_location>

namespace Verifier
{
struct qdVerifierGlobalData;

/// Writes a line with the place that it comes from: to the log file, or else to the debug output of the engine that
/// works on this thread.
void LogMessage(const misc::qdstring& message, const std::source_location& place = std::source_location::current());

/// Gives an engine another debug output. When it returns, no thread writes to the old one any more.
void SetDebugOutput(qdVerifierGlobalData& engine, std::wostream* output);

/// Without the folders.
const char* GetSourceFileName(const char* path);
} // namespace Verifier
