#pragma once

#include "foundation/qdstring.h"

#include <functional>

namespace misc
{
/// What the exception tells that is being handled, with its causes.
qdstring GetCurrentMessage();

/// Runs the last step of a destructor, which must not throw: the debugger output is told when it fails.
void FinishOrReport(const std::function<void()>& step) noexcept;
} // namespace misc
