#include "qdVerifierCore/src/simulation/qdvParallelMoveSimulator.h"

#include "foundation/float_control_state.h"
#include "foundation/qdProcessorCores.h"
#include "foundation/qdVerifierGlobalData.h"
#include "foundation/qdvProgressStepper.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <exception>
#include <mutex>
#include <omp.h>

namespace Verifier
{
/// How far the slices may go. They take the moves in packets; when one wants to stop, all stop behind the packet that
/// is furthest.
class qdvParallelMoveSimulator::Course
{
public:
    explicit Course(std::uint64_t stoppingIndex) : m_stoppingIndex(stoppingIndex) {}

    /// The end of the next packet; that is its start when the slice has done all.
    std::uint64_t TakePacket(std::uint64_t start)
    {
        constexpr std::uint64_t kPacket = 256;
        const std::lock_guard lock(m_mutex);
        const std::uint64_t end = std::min(start + kPacket, m_stoppingIndex);
        m_furthest = std::max(m_furthest, end);
        return end;
    }

    void Stop()
    {
        const std::lock_guard lock(m_mutex);
        m_stoppingIndex = m_furthest;
    }

    /// Keeps the exception that the calling handler has caught, if it is the first one.
    void Fail()
    {
        Stop();
        const std::lock_guard lock(m_mutex);
        if (!m_exception)
            m_exception = std::current_exception();
    }

    /// After the slices.
    void RethrowIfFailed() const
    {
        if (m_exception)
            std::rethrow_exception(m_exception);
    }

private:
    std::mutex m_mutex;
    std::uint64_t m_stoppingIndex;
    std::uint64_t m_furthest = 0;
    std::exception_ptr m_exception;
};

std::int32_t qdvParallelMoveSimulator::GetThreadCount()
{
    constexpr std::int32_t kMostByDefault = 4;
    const std::int32_t setting = qdDebugSettings::GetParallelSolidThreadCount();
    const std::int32_t wanted = setting > 0 ? setting : std::min(kMostByDefault, misc::GetNumberOfPhysicalCores());
    return std::min(wanted, omp_get_thread_limit());
}

void qdvParallelMoveSimulator::Simulate(const qdvSimulationList& list, std::uint64_t first, std::uint64_t stoppingIndex,
    const qdvMoveSimulation::BatchParameters& batch, std::vector<qdvToolMoveSimulationResults>& results,
    qdvProgressStepper& progress)
{
    const std::int32_t sliceCount = GetThreadCount();
    m_workers.resize(sliceCount);
    batch.workpiece->PrepareForDivisionCount(sliceCount);

    Course course(stoppingIndex);
    qdVerifierGlobalData& globalData = qdVerifierGlobalData::GetCurrent();
    const misc::float_control_state floatingPoint;
#pragma omp parallel for num_threads(sliceCount) schedule(static, 1)
    for (std::int32_t slice = 0; slice < sliceCount; ++slice)
        try
        {
            const qdvGlobalDataScope globalDataOfSlice(globalData);
            const misc::float_control_state floatingPointOfSlice(floatingPoint);
            Worker& worker = m_workers[slice];
            worker.results.clear();
            std::uint64_t next = first;
            for (std::uint64_t end = course.TakePacket(next); end != next; end = course.TakePacket(next))
            {
                qdvMultipleMoveSimulation::IterateOverMoves(
                    list, next, end, batch, {sliceCount, slice}, worker.results, worker.scratch);
                next = end;
                progress.Update(static_cast<std::int32_t>(next));
                if (progress.IsAborted())
                    course.Stop();
            }
        }
        catch (...)
        {
            course.Fail();
        }
    course.RethrowIfFailed();
    MergeResults(results);
}

void qdvParallelMoveSimulator::MergeResults(std::vector<qdvToolMoveSimulationResults>& results) const
{
    for (std::size_t i = 0; i < m_workers.front().results.size(); ++i)
    {
        qdvToolMoveSimulationResults merged;
        for (const Worker& worker : m_workers)
            MergeVerificationResult(merged, worker.results[i]);
        results.push_back(merged);
    }
}
} // namespace Verifier
