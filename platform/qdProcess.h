#pragma once

namespace platform
{
// The system's numbers for who runs.
int GetProcessId();
int GetThreadId();
} // namespace platform
