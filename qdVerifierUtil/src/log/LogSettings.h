#pragma once

namespace Verifier
{
/// Lets the log file come and go as the settings say, from now on and for the whole process.
void ConnectLogToSettings();
} // namespace Verifier
