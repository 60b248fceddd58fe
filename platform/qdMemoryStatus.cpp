/*
 * Reads memory figures from the Linux `/proc` files and steers how much freed memory the C library
 * holds back. Sizes that can't be read stay 0.
 */
#include "platform/qdMemoryStatus.h"

#include <cstdlib>
#include <fstream>
#include <limits>

#include <fcntl.h>
#include <malloc.h>
#include <unistd.h>

namespace platform
{
MemoryStatus GetMemoryStatus()
{
    return ReadMemoryStatus("/proc/meminfo");
}

MemoryStatus ReadMemoryStatus(const std::string& fileName)
{
    constexpr std::uint64_t kBytesPerUnit = 1024;

    MemoryStatus status;
    // The fields are references, so a match in the loop below writes straight into `status`.
    const std::pair<const char*, std::uint64_t&> fields[] = {{"MemTotal:", status.physicalTotal},
        {"MemAvailable:", status.physicalAvailable}, {"SwapTotal:", status.swapTotal}, {"SwapFree:", status.swapFree}};
    std::ifstream file(fileName);
    std::string name;
    // Skipping the rest of the line passes over the unit. Reading ends at the first line that
    // isn't a name and a number.
    for (std::uint64_t size = 0; file >> name >> size; file.ignore(std::numeric_limits<std::streamsize>::max(), '\n'))
        for (const auto& [wanted, field] : fields)
            if (name == wanted)
                field = size * kBytesPerUnit;
    return status;
}

std::uint64_t GetPrivateMemory()
{
    // The file stays open for later calls, and `pread` from offset 0 gets fresh figures each time.
    // If opening failed, `pread` fails too and the result is 0.
    static const int file = open("/proc/self/statm", O_RDONLY | O_CLOEXEC);
    static const auto pageSize = static_cast<std::uint64_t>(sysconf(_SC_PAGESIZE));
    char text[128] = {};
    unsigned long long resident = 0;
    unsigned long long shared = 0;
    if (pread(file, text, sizeof text - 1, 0) <= 0 || std::sscanf(text, "%*u %llu %llu", &resident, &shared) != 2)
        return 0;
    // The figures count pages: 1000 resident and 300 shared ones of 4096 bytes give 2,867,200
    // bytes.
    return (resident - shared) * pageSize;
}

void KeepFreeMemory()
{
    // The static variable makes this run once, even when several threads call at the same time.
    [[maybe_unused]] static const bool hasLearned = []
    {
        // Freeing a mapped block raises the library's thresholds, here to keep 62 MB. On 64-bit
        // systems it learns only from blocks up to 32 MB.
        constexpr std::size_t kLargest = 31 << 20;    // block that the C library learns from: it keeps twice as much
        void* volatile block = std::malloc(kLargest); // or the compiler leaves both calls out
        std::free(block);
        return true;
    }();
}

void ReturnFreeMemory()
{
    // The 0 asks for no spare room to be left at the top of the heap.
    malloc_trim(0);
}
} // namespace platform
