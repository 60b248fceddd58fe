#pragma once

namespace platform
{
// The system's numbers for who runs.
int GetProcessId();
int GetThreadId();

/// A process that this one forks calls the action before anything else.
void CallInForks(void (*action)());
} // namespace platform
