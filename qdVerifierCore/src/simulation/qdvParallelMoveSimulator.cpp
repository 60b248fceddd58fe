#include "qdVerifierCore/src/simulation/qdvParallelMoveSimulator.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdOpenMPParams.h"
#include "foundation/qdProcessorCores.h"
#include "foundation/qdvProgressStepper.h"
#include "qdVerifierCore/src/intersection/qdvCommonIntersectionStructures.h"
#include "qdVerifierCore/src/intersection/qdvSweptBoxFinder.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <exception>
#include <limits>
#include <mutex>
#include <numeric>
#include <optional>
#include <span>
#include <utility>

namespace Verifier
{
namespace
{
using Results = std::vector<qdvToolMoveSimulationResults>;

/// What a sample of the moves reaches on a board, in groups of nails.
struct Work
{
    std::vector<std::int64_t> rows; ///< how many groups are reached in each row of groups
    std::int64_t total = 0;
    // What one part of a tool reaches on average.
    double rowsOfPart = 1;
    double groupsOfPart = 0;

    /// How many strips are worth it. Each strip costs time in every move, so short moves with a small tool need strips
    /// that are clearly wider than the tool. Moves with much to cut are shared in any case.
    std::int32_t LimitStrips(std::int32_t most) const
    {
        constexpr double kMuch = 16; // groups
        const auto reached = static_cast<double>(rows.size() - std::ranges::count(rows, 0));
        const double count = reached / (2 * rowsOfPart) + groupsOfPart / kMuch;
        return static_cast<std::int32_t>(std::clamp<double>(count, 1, most));
    }
};

Work EstimateWork(const std::vector<geom::TAlignedBox3<float>>& reached, qdvBoard& board)
{
    const qdvNailGroupLayout& groups = board.GetNailGroups().GetLayout();
    std::vector<std::int64_t> changes(groups.GetGroupCountY() + 1); // difference to the row before
    double rowsOfParts = 0;
    for (const geom::TAlignedBox3<float>& box : reached)
    {
        const qdvNailRect rect = groups.FindGroups(groups.FindNails(board.ToBoard(box)));
        if (rect.IsEmpty())
            continue;
        changes[rect.y0] += rect.x1 - rect.x0;
        changes[rect.y1] -= rect.x1 - rect.x0;
        rowsOfParts += rect.y1 - rect.y0;
    }
    std::partial_sum(changes.begin(), changes.end(), changes.begin());
    changes.pop_back();
    const std::int64_t total = std::reduce(changes.begin(), changes.end());
    if (total == 0)
        return {std::move(changes)};
    const auto count = static_cast<double>(reached.size());
    return {std::move(changes), total, rowsOfParts / count, static_cast<double>(total) / count};
}

/// The boxes in the stock that parts of tools sweep in a sample of the moves.
std::vector<geom::TAlignedBox3<float>> FindReached(
    const qdvSimulationList& list, std::uint64_t first, std::uint64_t stoppingIndex, const qdvWorkpiece& workpiece)
{
    constexpr std::uint64_t kSamples = 200;
    constexpr std::uint64_t kLeastStep = 8; // looking at a move takes nearly as long as cutting it
    std::vector<geom::TAlignedBox3<float>> reached;
    qdvSweptBoxFinder finder;
    for (std::uint64_t i = first; i < stoppingIndex; i += (stoppingIndex - first) / kSamples + kLeastStep)
        for (geom::TAlignedBox3<float> box : finder.Find(list, i, workpiece))
        {
            box.Intersect(workpiece.GetStockBox());
            if (box.IsValid())
                reached.push_back(box);
        }
    return reached;
}

/// Divides a board into `count` strips of neighbouring rows with about the same work, and appends them to the slices of
/// the stock. The last strip has no end.
void DivideBoard(qdvBoard& board, const Work& work, std::int32_t count, std::int32_t sliceCount,
    std::vector<qdvFieldInterleaving>& slices)
{
    const qdvNailGroupLayout& groups = board.GetNailGroups().GetLayout(); // each must belong to a single slice
    std::int64_t done = 0;
    std::int32_t end = 0;
    for (std::int32_t i = 0; i < count; ++i)
    {
        const bool isLast = i == count - 1;
        const std::int32_t start = end;
        const std::int64_t share = work.total * (i + 1) / count;
        while (end < groups.GetGroupCountY() && (isLast || done + work.rows[end] / 2 < share))
            done += work.rows[end++];
        slices.emplace_back(sliceCount, static_cast<std::int32_t>(slices.size()), groups.GetNailsOfGroup(0, start).y0,
            isLast ? std::numeric_limits<std::int32_t>::max() : groups.GetNailsOfGroup(0, end).y0,
            board.GetDirection());
    }
}

/// Divides the stock into slices for some threads. What a move costs beside its nails, it costs in each slice again. So
/// there are few: each board is one, and only where a board is more than a slice's share of the work, it is divided
/// into strips.
std::vector<qdvFieldInterleaving> DivideStock(const qdvSimulationList& list, std::uint64_t first,
    std::uint64_t stoppingIndex, qdvWorkpiece& workpiece, std::int32_t threadCount)
{
    if (threadCount == 1)
        return {qdvFieldInterleaving()};
    const std::vector<geom::TAlignedBox3<float>> reached = FindReached(list, first, stoppingIndex, workpiece);
    const std::span boards = workpiece.GetBoards();
    std::vector<Work> works;
    for (qdvBoard* const board : boards)
        works.push_back(EstimateWork(reached, *board));
    double total = 0;
    for (const Work& work : works)
        total += static_cast<double>(work.total);

    // The slice with the most work decides when all are done, and estimates tell little about one board beside another.
    const double sliceCount = boards.size() > 1 ? 1.5 * threadCount : threadCount;
    std::vector<std::int32_t> counts;
    for (const Work& work : works)
    {
        const double share = total > 0 ? static_cast<double>(work.total) / total : 0;
        const std::int32_t most = std::max(static_cast<std::int32_t>(std::ceil(sliceCount * share)), 1);
        counts.push_back(qdDebugSettings::GetParallelSolidThreadCount() > 0 ? most : work.LimitStrips(most));
    }
    std::vector<qdvFieldInterleaving> slices;
    for (std::size_t i = 0; i < boards.size(); ++i)
        DivideBoard(*boards[i], works[i], counts[i], std::reduce(counts.begin(), counts.end()), slices);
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
    const std::int32_t threadCount = GetThreadCount();
    const std::vector<qdvFieldInterleaving> slices =
        DivideStock(list, moves.first, moves.end, *batch.workpiece, threadCount);
    const auto sliceCount = static_cast<std::int32_t>(slices.size());
    PrepareStock(*batch.workpiece, sliceCount);
    m_buffers.resize(sliceCount);

    Course course(slices.size(), moves, results);
    misc::RunTogether(std::min(threadCount, sliceCount),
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
