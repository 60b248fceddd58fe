#pragma once

#include "foundation/float_control_state.h"
#include "foundation/qdOpenMPExceptionCollector.h"

#include <algorithm>
#include <cstdint>

namespace misc
{
/// Calls `work(i)` for every i below the count on several threads. What any of them throws is thrown in the end.
template <class Work>
void ParallelFor(std::int32_t threadCount, std::int32_t count, const Work& work)
{
    const float_control_state state;
    qdOpenMPExceptionCollector exceptions;
#pragma omp parallel num_threads(std::clamp(count, 1, threadCount))
    {
        const float_control_state mine(state);
#pragma omp for schedule(dynamic)
        for (std::int32_t i = 0; i < count; ++i)
            try
            {
                work(i);
            }
            catch (...)
            {
                exceptions.Add();
            }
    }
    exceptions.RethrowIfAny();
}
} // namespace misc
