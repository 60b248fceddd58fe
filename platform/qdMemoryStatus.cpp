#include "platform/qdMemoryStatus.h"

#include <fstream>
#include <sstream>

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
    const std::pair<const char*, std::uint64_t&> fields[] = {{"MemTotal:", status.physicalTotal},
        {"MemAvailable:", status.physicalAvailable}, {"SwapTotal:", status.swapTotal}, {"SwapFree:", status.swapFree}};
    std::ifstream file(fileName);
    for (std::string line; std::getline(file, line);)
    {
        std::istringstream words(line);
        std::string name;
        std::uint64_t size = 0;
        if (!(words >> name >> size))
            continue;
        for (const auto& [wanted, field] : fields)
            if (name == wanted)
                field = size * kBytesPerUnit;
    }
    return status;
}
} // namespace platform
