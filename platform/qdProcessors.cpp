#include "platform/qdProcessors.h"

#include <dirent.h>

#include <algorithm>
#include <fstream>
#include <memory>
#include <set>
#include <string>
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

/// The iterators of the standard library would end the process when there is no memory.
ProcessorCounts ReadProcessorCounts(const std::string& directory)
{
    std::set<std::pair<int, int>> cores; // a core's number is unique within its package only
    int logical = 0;
    const std::unique_ptr<DIR, int (*)(DIR*)> folder(opendir(directory.c_str()), &closedir);
    for (const dirent* entry = nullptr; folder && (entry = readdir(folder.get()));)
    {
        if (!IsProcessorDirectory(entry->d_name))
            continue;
        const std::string topology = directory + '/' + entry->d_name + "/topology/";
        int package = 0;
        int core = 0;
        // A processor that is switched off has no topology.
        if (std::ifstream(topology + "physical_package_id") >> package && std::ifstream(topology + "core_id") >> core)
        {
            cores.emplace(package, core);
            ++logical;
        }
    }
    return {static_cast<int>(cores.size()), logical};
}
} // namespace platform
