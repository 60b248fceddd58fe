#pragma once

#include <cstdint>
#include <string>

namespace platform
{
/// Sizes in bytes.
struct MemoryStatus
{
    std::uint64_t physicalTotal = 0;
    std::uint64_t physicalAvailable = 0; ///< without swapping anything out
    std::uint64_t swapTotal = 0;
    std::uint64_t swapFree = 0;

    std::uint64_t GetTotal() const { return physicalTotal + swapTotal; }
    std::uint64_t GetAvailable() const { return physicalAvailable + swapFree; }
};

/// The memory of this machine as it is now; all 0 when the system doesn't tell.
MemoryStatus GetMemoryStatus();

/// Reads a file like /proc/meminfo.
MemoryStatus ReadMemoryStatus(const std::string& fileName);

/// The bytes that this process shares with no other; 0 when the system doesn't tell. Cheap enough to be asked often.
std::uint64_t GetPrivateMemory();

/// Lets up to 64 MB that are freed stay with this process for whoever needs them next: the system takes its time to
/// give them anew.
void KeepFreeMemory();

/// Gives back what was freed in this process and is kept for later. That takes some milliseconds.
void ReturnFreeMemory();
} // namespace platform
