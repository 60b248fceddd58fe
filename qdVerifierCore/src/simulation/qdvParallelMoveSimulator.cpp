#include "qdVerifierCore/src/simulation/qdvParallelMoveSimulator.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdOpenMPParams.h"
#include "foundation/qdProcessorCores.h"
#include "foundation/qdvProgressStepper.h"
#include "qdVerifierCore/src/intersection/qdvCommonIntersectionStructures.h"
#include "qdVerifierCore/src/simulation/DivideRows.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <exception>
#include <limits>
#include <mutex>
#include <optional>
#include <utility>

namespace Verifier
{
namespace
{
using Results = std::vector<qdvToolMoveSimulationResults>;

/// Some moves on one slice.
struct Packet
{
    std::size_t slice;
    std::uint64_t first;
    std::uint64_t end;
    bool endsStretch;
};

/// How far the slices are, and what moves did there. When the host wants to stop, all go as far as the one that is
/// furthest.
class Course
{
public:
    /// Appends to the results.
    Course(std::size_t sliceCount, const qdvParallelMoveSimulator::Moves& moves, Results& results)
        : m_next(sliceCount, moves.first),
          m_batchStart(moves.batchStart),
          m_first(moves.first),
          m_stoppingIndex(moves.end),
          m_results(results),
          m_knownBefore(results.size())
    {
    }

    /// For the slice that is furthest behind, however few threads there are. None if others do all that is left.
    std::optional<Packet> TakePacket()
    {
        constexpr std::uint64_t kMoves = 256;
        const std::lock_guard lock(m_mutex);
        const auto next = std::ranges::min_element(m_next);
        if (*next >= m_stoppingIndex)
            return {};
        const std::uint64_t first = std::exchange(*next, kTaken);
        const std::uint64_t stretchEnd = qdvMultipleMoveSimulation::FindStretchEnd(m_batchStart, first);
        const std::uint64_t end = std::min({first + kMoves, stretchEnd, m_stoppingIndex});
        m_furthest = std::max(m_furthest, end);
        return Packet{static_cast<std::size_t>(next - m_next.begin()), first, end, end == stretchEnd};
    }

    void GiveBack(const Packet& packet, const Results& ofSlice)
    {
        const std::lock_guard lock(m_mutex);
        const std::size_t offset = m_knownBefore + (packet.first - m_first);
        m_results.resize(std::max(m_results.size(), offset + ofSlice.size()));
        for (std::size_t i = 0; i < ofSlice.size(); ++i)
            MergeVerificationResult(m_results[offset + i], ofSlice[i]);
        m_next[packet.slice] = packet.end;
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
    static constexpr std::uint64_t kTaken = std::numeric_limits<std::uint64_t>::max();

    std::mutex m_mutex;
    std::vector<std::uint64_t> m_next; ///< move of each slice, unless a thread works there
    std::uint64_t m_batchStart;
    std::uint64_t m_first;
    std::uint64_t m_stoppingIndex;
    std::uint64_t m_furthest = 0;
    Results& m_results;
    std::size_t m_knownBefore; ///< results of earlier moves
    std::exception_ptr m_exception;
};

std::int32_t GetThreadCount()
{
    constexpr std::int32_t kMostByDefault = 4;
    const std::int32_t setting = qdDebugSettings::GetParallelSolidThreadCount();
    return setting > 0 ? setting
                       : std::min({kMostByDefault, misc::GetNumberOfPhysicalCores(), qdOpenMPParams::GetThreadCount()});
}
} // namespace

bool qdvParallelMoveSimulator::IsWorthIt(const misc::BegunWork& begun, std::uint64_t done, std::uint64_t left)
{
    return qdDebugSettings::GetParallelSolidThreadCount() > 0 ||
           (done > 0 && GetThreadCount() > 1 && begun.CountHelpers(done, left) > 0);
}

std::vector<qdvFieldInterleaving> qdvParallelMoveSimulator::GetSlices(const qdvSimulationList& list,
    std::uint64_t first, std::uint64_t stoppingIndex, qdvWorkpiece& workpiece, std::int32_t count)
{
    if (auto* const field = dynamic_cast<qdvFieldWorkpiece*>(&workpiece))
    {
        constexpr std::uint64_t kFewMoves = 32; // for which the old rows will do
        if (static_cast<std::int32_t>(m_strips.size()) != count || stoppingIndex - first >= kFewMoves)
            m_strips = DivideRows(list, first, stoppingIndex, *field, count);
        return m_strips;
    }
    std::vector<qdvFieldInterleaving> slices;
    for (std::int32_t i = 0; i < count; ++i)
        slices.emplace_back(count, i);
    return slices;
}

void qdvParallelMoveSimulator::Simulate(const qdvSimulationList& list, const Moves& moves,
    const qdvMoveSimulation::BatchParameters& batch, std::vector<qdvToolMoveSimulationResults>& results,
    qdvProgressStepper& progress)
{
    const std::int32_t sliceCount = GetThreadCount();
    PrepareStock(*batch.workpiece, sliceCount);
    m_buffers.resize(sliceCount);
    const std::vector<qdvFieldInterleaving> slices =
        GetSlices(list, moves.first, moves.end, *batch.workpiece, sliceCount);

    Course course(slices.size(), moves, results);
    misc::RunTogether(sliceCount,
        [&](std::int32_t)
        {
            try
            {
                while (const auto packet = course.TakePacket())
                {
                    Buffers& buffers = m_buffers[packet->slice];
                    buffers.results.clear();
                    qdvMultipleMoveSimulation::IterateOverMoves(list, packet->first, packet->end, batch,
                        slices[packet->slice], buffers.results, buffers.scratch);
                    if (packet->endsStretch)
                        batch.workpiece->PrepareSlice(slices[packet->slice]);
                    progress.Update(static_cast<std::int32_t>(packet->end));
                    if (progress.IsAborted() || batch.memory->IsFull(packet->end - packet->first))
                        course.Stop();
                    course.GiveBack(*packet, buffers.results);
                }
            }
            catch (...)
            {
                course.Fail();
            }
        });
    course.RethrowIfFailed();
}
} // namespace Verifier
