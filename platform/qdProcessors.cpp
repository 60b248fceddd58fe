#include "platform/qdProcessors.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <set>
#include <thread>
#include <utility>

namespace platform
{
namespace
{
bool IsProcessorDirectory(const std::string& name)
{
    constexpr std::string_view prefix = "cpu";
    return name.size() > prefix.size() && name.starts_with(prefix) &&
           std::all_of(name.begin() + prefix.size(), name.end(), [](char c) { return c >= '0' && c <= '9'; });
}

ProcessorCounts CountProcessors()
{
    const ProcessorCounts counts = ReadProcessorCounts("/sys/devices/system/cpu");
    if (counts.cores > 0)
        return counts;
    const int threads = std::max(1, static_cast<int>(std::thread::hardware_concurrency()));
    return {threads, threads};
}
} // namespace

const ProcessorCounts& GetProcessorCounts()
{
    static const ProcessorCounts counts = CountProcessors();
    return counts;
}

ProcessorCounts ReadProcessorCounts(const std::string& directory)
{
    std::set<std::pair<int, int>> cores; // a core's number is unique within its package only
    int logical = 0;
    std::error_code error;
    for (std::filesystem::directory_iterator entry(directory, error), end; !error && entry != end;
         entry.increment(error))
    {
        if (!IsProcessorDirectory(entry->path().filename()))
            continue;
        int package = 0;
        int core = 0;
        // A processor that is switched off has no topology.
        if (std::ifstream(entry->path() / "topology/physical_package_id") >> package &&
            std::ifstream(entry->path() / "topology/core_id") >> core)
        {
            cores.emplace(package, core);
            ++logical;
        }
    }
    return {static_cast<int>(cores.size()), logical};
}
} // namespace platform
