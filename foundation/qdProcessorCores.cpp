#include "foundation/qdProcessorCores.h"

#include "platform/qdProcessors.h"

namespace misc
{
std::int32_t GetNumberOfPhysicalCores()
{
    return platform::GetProcessorCounts().cores;
}
} // namespace misc
