#pragma once

#include <string>

namespace platform
{
struct ProcessorCounts
{
    int cores = 0;   ///< physical ones
    int logical = 0; ///< threads that they run at the same time
};

/// The processors of this machine, at least one of each kind; looked up once.
const ProcessorCounts& GetProcessorCounts();

/// The processors that a directory like /sys/devices/system/cpu describes; none when it isn't there.
ProcessorCounts ReadProcessorCounts(const std::string& directory);
} // namespace platform
