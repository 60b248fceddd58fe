#pragma once

#include <functional>
#include <string_view>

namespace platform
{
/// Sends text to where a developer looks for it: the error output, or the sink that stands in for it.
/// Never throws, since destructors report through it.
void WriteDebugOutput(std::wstring_view text) noexcept;

using DebugOutputSink = std::function<void(std::wstring_view)>;

/// Replaces the error output; an empty sink brings it back. Returns the sink that was set before.
DebugOutputSink SetDebugOutputSink(DebugOutputSink sink);
} // namespace platform
