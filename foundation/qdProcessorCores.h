#pragma once

#include "platform/qdProcessors.h"

#include <cstdint>

namespace misc
{
/// What thread pools are sized by; at least 1.
inline std::int32_t GetNumberOfPhysicalCores()
{
    return platform::GetProcessorCounts().cores;
}
} // namespace misc
