#pragma once

#include <functional>

namespace misc
{
/// Runs the last step of a destructor, which must not throw: the debugger output is told when it fails.
void FinishOrReport(const std::function<void()>& step) noexcept;
} // namespace misc
