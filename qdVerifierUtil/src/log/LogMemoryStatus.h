#pragma once

namespace Verifier
{
/// Writes to the log how much memory the machine has, and how much of it is free.
void LogMemoryStatus();
} // namespace Verifier
