#pragma once

namespace Verifier::qdvBenchmark
{
/// Where the time goes: all engines of the process add to one table, by the names of what they time.
void AddToProfile(const char* name, double seconds);

/// Writes the table to the log, and with the setting ProfilingOnConsole to the standard output.
void PrintProfile();
void ResetProfile();
} // namespace Verifier::qdvBenchmark
