#pragma once

#include "foundation/ThreadPriorityLowering.h"
#include "foundation/float_control_state.h"
#include "foundation/qdOpenMPExceptionCollector.h"

#include <omp.h>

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
        const ThreadPriorityLowering lowering(omp_get_thread_num() != 0);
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
