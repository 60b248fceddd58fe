/*
 * Takes the state of the memory once and writes it as several log lines, so that all figures
 * belong to the same moment.
 */
#include "qdVerifierUtil/src/log/LogMemoryStatus.h"

#include "platform/qdMemoryStatus.h"
#include "qdVerifierUtil/src/log/LogLine.h"

namespace Verifier
{
void LogMemoryStatus()
{
    constexpr int kToKilobytes = 10;
    const platform::MemoryStatus status = platform::GetMemoryStatus();
    // Both are unsigned, so this relies on no more being available than the total.
    const std::uint64_t used = status.GetTotal() - status.GetAvailable();
    // Multiplying first keeps the whole-number division useful: 3 of 8 gives 300 / 8 = 37, while 3
    // / 8 would already be 0. A total of 0 must not reach the division.
    const std::uint64_t percent = status.GetTotal() == 0 ? 0 : 100 * used / status.GetTotal();
    // Each statement is a log entry of its own, written when its temporary goes.
    LogLine() << "Memorystatus:\n";
    LogLine() << "Total used memory            = " << (used >> kToKilobytes) << " KBytes.\n\n";
    LogLine() << percent << " percent of memory is in use.\n\n";
    LogLine() << "TotalPhys            = " << (status.physicalTotal >> kToKilobytes)
              << " total Kbytes of physical memory.\n";
    LogLine() << "AvailPhys            = " << (status.physicalAvailable >> kToKilobytes)
              << " free Kbytes of physical memory.\n\n";
    LogLine() << "TotalPageFile        = " << (status.GetTotal() >> kToKilobytes) << " total Kbytes of paging file.\n";
    LogLine() << "AvailPageFile        = " << (status.GetAvailable() >> kToKilobytes)
              << " free Kbytes of paging file.\n\n";
}
} // namespace Verifier
