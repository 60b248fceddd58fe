#include "qdVerifierCore/src/simulation/qdvParallelMoveSimulator.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdOpenMPParams.h"
#include "foundation/qdProcessorCores.h"
#include "foundation/qdvProgressStepper.h"
#include "qdVerifierCore/src/intersection/qdSweepBBox.h"
#include "qdVerifierCore/src/intersection/qdvCommonIntersectionStructures.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <exception>
#include <limits>
#include <mutex>
#include <numeric>
#include <optional>
#include <utility>

namespace Verifier
{
namespace
{
using Results = std::vector<qdvToolMoveSimulationResults>;
using Box = geom::TAlignedBox3<float>;

/// Roughly the box that a part of a tool sweeps.
Box GetReach(const qdvToolTrace& trace, const Box& part)
{
    Box reach;
    for (const float time : {0.0f, 0.5f, 1.0f})
        reach.Extend(qdSweepBBox::TransformBoxByFrame(trace.GetPositionAt(time), part));
    return reach;
}

/// What a sample of the moves reaches on a height field, in groups of nails.
struct Work
{
    std::vector<std::int64_t> rows; ///< how many groups are reached in each row of groups
    // What one move reaches on average.
    double rowsOfMove = 1;
    double groupsOfMove = 0;

    /// How many strips are worth it. Each strip that a move reaches costs time, so short moves with a small tool need
    /// strips that are clearly wider than the tool. Moves with much to cut are shared in any case.
    std::int32_t LimitStrips(std::int32_t most) const
    {
        constexpr double kMuch = 16; // groups
        const auto reached = static_cast<double>(rows.size() - std::ranges::count(rows, 0));
        const double count = reached / (2 * rowsOfMove) + groupsOfMove / kMuch;
        return static_cast<std::int32_t>(std::clamp<double>(count, 1, most));
    }
};

Work EstimateWork(const qdvSimulationList& list, std::uint64_t first, std::uint64_t stoppingIndex, const Box& stock,
    const qdvNailGroupLayout& groups)
{
    constexpr std::uint64_t kSamples = 200;
    constexpr std::uint64_t kLeastStep = 8; // looking at a move takes nearly as long as cutting it
    std::vector<std::int64_t> changes(groups.GetGroupCountY() + 1); // difference to the row before
    double moves = 0;
    double rowsOfMoves = 0;
    for (std::uint64_t i = first; i < stoppingIndex; i += (stoppingIndex - first) / kSamples + kLeastStep)
    {
        const qdvToolMove& move = list.GetMoveList().GetMoveUnsafe(i);
        for (const qdvToolElement& element : list.GetToolList().GetToolOfMove(move).GetElements())
        {
            Box reach = GetReach(move.GetTrace(), list.GetAdditionalToolData().GetToolElementData(element.GetId()).box);
            reach.Intersect(stock);
            if (!reach.IsValid())
                continue;
            const qdvNailRect reached = groups.FindGroups(groups.FindNails(reach));
            changes[reached.y0] += reached.x1 - reached.x0;
            changes[reached.y1] -= reached.x1 - reached.x0;
            ++moves;
            rowsOfMoves += reached.y1 - reached.y0;
        }
    }
    std::partial_sum(changes.begin(), changes.end(), changes.begin());
    changes.pop_back();
    if (moves == 0)
        return {std::move(changes)};
    const auto total = static_cast<double>(std::reduce(changes.begin(), changes.end()));
    return {std::move(changes), rowsOfMoves / moves, total / moves};
}

/// Divides a height field into strips of neighbouring rows, one for each thread, so that most moves concern only one or
/// two threads, and all threads have about the same work. The last strip has no end.
std::vector<qdvFieldInterleaving> DivideRows(const qdvSimulationList& list, std::uint64_t first,
    std::uint64_t stoppingIndex, qdvFieldWorkpiece& workpiece, std::int32_t count)
{
    const qdvNailGroupLayout& groups =
        workpiece.GetHeightField().GetNailGroups().GetLayout(); // each group must belong to a single slice
    const Work work = EstimateWork(list, first, stoppingIndex, workpiece.GetStockBox(), groups);
    if (qdDebugSettings::GetParallelSolidThreadCount() <= 0)
        count = work.LimitStrips(count);
    const std::int64_t total = std::reduce(work.rows.begin(), work.rows.end());
    std::vector<qdvFieldInterleaving> slices;
    std::int64_t done = 0;
    std::int32_t end = 0;
    for (std::int32_t i = 0; i < count; ++i)
    {
        const std::int32_t start = end;
        const std::int64_t share = total * (i + 1) / count;
        while (end < groups.GetGroupCountY() && (i == count - 1 || done + work.rows[end] / 2 < share))
            done += work.rows[end++];
        slices.emplace_back(count, i, groups.GetNailsOfGroup(0, start).y0,
            i == count - 1 ? std::numeric_limits<std::int32_t>::max() : groups.GetNailsOfGroup(0, end).y0);
    }
    return slices;
}

/// Divides the stock into slices, one for each thread: height fields into strips. With nails in three directions, most
/// moves reach the rows near the top of the stock, so rows are dealt out to the slices in turn.
std::vector<qdvFieldInterleaving> GetSlices(const qdvSimulationList& list, std::uint64_t first,
    std::uint64_t stoppingIndex, qdvWorkpiece& workpiece, std::int32_t count)
{
    if (auto* const field = dynamic_cast<qdvFieldWorkpiece*>(&workpiece))
        return DivideRows(list, first, stoppingIndex, *field, count);
    std::vector<qdvFieldInterleaving> slices;
    for (std::int32_t i = 0; i < count; ++i)
        slices.emplace_back(count, i);
    return slices;
}

/// Some successive moves, to be simulated on one slice.
struct Packet
{
    std::size_t slice;
    std::uint64_t first;
    std::uint64_t end;
    bool endsStretch;
};

/// Knows how far each slice is simulated, and collects the results. If the host wants to stop, all slices still catch
/// up with the one that is furthest.
class Course
{
public:
    /// `results` are appended to.
    Course(std::size_t sliceCount, const qdvParallelMoveSimulator::Moves& moves, Results& results)
        : m_next(sliceCount, moves.first),
          m_batchStart(moves.batchStart),
          m_first(moves.first),
          m_stoppingIndex(moves.end),
          m_results(results),
          m_knownBefore(results.size())
    {
    }

    /// The next moves for the slice that is furthest behind, so any number of threads will do. Nothing if other threads
    /// are doing all that is left.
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

    /// To be called in a `catch` block: keeps the exception if it is the first one.
    void Fail()
    {
        Stop();
        const std::lock_guard lock(m_mutex);
        if (!m_exception)
            m_exception = std::current_exception();
    }

    /// To be called when all slices are done.
    void RethrowIfFailed() const
    {
        if (m_exception)
            std::rethrow_exception(m_exception);
    }

private:
    static constexpr std::uint64_t kTaken = std::numeric_limits<std::uint64_t>::max();

    std::mutex m_mutex;
    std::vector<std::uint64_t> m_next; ///< next move of each slice, if no thread works on it
    std::uint64_t m_batchStart;
    std::uint64_t m_first;
    std::uint64_t m_stoppingIndex;
    std::uint64_t m_furthest = 0;
    Results& m_results;
    std::size_t m_knownBefore; ///< number of results that were there before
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

void qdvParallelMoveSimulator::Simulate(const qdvSimulationList& list, const Moves& moves,
    const qdvMoveSimulation::BatchParameters& batch, std::vector<qdvToolMoveSimulationResults>& results,
    qdvProgressStepper& progress)
{
    const std::vector<qdvFieldInterleaving> slices =
        GetSlices(list, moves.first, moves.end, *batch.workpiece, GetThreadCount());
    const auto sliceCount = static_cast<std::int32_t>(slices.size());
    PrepareStock(*batch.workpiece, sliceCount);
    m_buffers.resize(sliceCount);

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
