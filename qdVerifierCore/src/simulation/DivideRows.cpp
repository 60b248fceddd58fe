/*
 * Divides the rows of nail groups into slices with about equal work. `EstimateWork` takes a sample
 * of the moves, lets `GetReach` box in each tool element on its way, and counts the groups reached
 * in each row. `DivideRows` then goes through the rows once and ends a slice when its share of the
 * total is reached. The result is an estimate and only affects how evenly the work is spread, as
 * the slices follow each other without gaps.
 */
#include "qdVerifierCore/src/simulation/DivideRows.h"

#include "qdVerifierCore/src/intersection/qdSweepBBox.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"

#include <limits>
#include <numeric>

namespace Verifier
{
namespace
{
using Box = cadcam::qd3dBoundingBox<float>;

/// About where a part of a tool comes on its way.
Box GetReach(const qdvToolTrace& trace, const Box& part)
{
    Box reach;
    // Three positions stand for the whole way; what sticks out between them is missed, which is
    // good enough for an estimate.
    for (const float time : {0.0f, 0.5f, 1.0f})
        reach.Extend(qdSweepBBox::TransformBoxByFrame(trace.GetPositionAt(time), part));
    return reach;
}

/// How many groups of nails the moves reach in each row of groups, from a sample of them.
std::vector<std::int64_t> EstimateWork(const qdvSimulationList& list, std::uint64_t first, std::uint64_t stoppingIndex,
    const Box& stock, const qdvNailGroupLayout& groups)
{
    constexpr std::uint64_t kSamples = 1000;
    // Holds differences, so a move costs two additions however many rows it reaches. A reach of 3
    // groups in rows 1 and 2 of 4 gives 0, 3, 0, -3, 0, and summed up 0, 3, 3, 0, 0. The extra
    // entry takes the end of a reach that goes to the last row.
    std::vector<std::int64_t> changes(groups.GetGroupCountY() + 1); // from the row before
    // The step is at least 1 and keeps the sample to 1000 moves: 2500 moves give a step of 3 and
    // 834 samples.
    for (std::uint64_t i = first; i < stoppingIndex; i += (stoppingIndex - first) / kSamples + 1)
    {
        const qdvToolMove& move = list.GetMoveList().GetMoveUnsafe(i);
        for (const qdvToolElement& element : list.GetToolList().GetToolOfMove(move).GetElements())
        {
            Box reach = GetReach(move.GetTrace(), list.GetAdditionalToolData().GetToolElementData(element.GetId()).box);
            reach.Intersect(stock);
            // Elements that stay outside the stock add no work.
            if (!reach.IsInitialized())
                continue;
            const qdvNailRect reached = groups.FindGroups(groups.FindNails(reach));
            changes[reached.y0] += reached.x1 - reached.x0;
            changes[reached.y1] -= reached.x1 - reached.x0;
        }
    }
    std::partial_sum(changes.begin(), changes.end(), changes.begin());
    changes.pop_back();
    return changes;
}
} // namespace

std::vector<qdvFieldInterleaving> DivideRows(const qdvSimulationList& list, std::uint64_t first,
    std::uint64_t stoppingIndex, qdvFieldWorkpiece& workpiece, std::int32_t count)
{
    const qdvNailGroupLayout& groups =
        workpiece.GetHeightBoard().GetNailGroups().GetLayout(); // no group may lie in two slices
    const std::vector<std::int64_t> work = EstimateWork(list, first, stoppingIndex, workpiece.GetStockBox(), groups);
    const std::int64_t total = std::reduce(work.begin(), work.end());
    std::vector<qdvFieldInterleaving> slices;
    std::int64_t done = 0;
    std::int32_t end = 0;
    for (std::int32_t i = 0; i < count; ++i)
    {
        const std::int32_t start = end;
        // Where the slices up to this one should end, counted from the first row, so that rounding
        // doesn't add up.
        const std::int64_t share = total * (i + 1) / count;
        // A row goes to the slice in which the middle of its work lies. For work of 10, 2, 4 and
        // two slices the first share is 8: row 0 is taken as 5 < 8, row 1 is not as 11 > 8. If
        // there is no work at all, the last slice gets every row.
        while (end < groups.GetGroupCountY() && (i == count - 1 || done + work[end] / 2 < share))
            done += work[end++];
        slices.emplace_back(count, i, groups.GetNailsOfGroup(0, start).y0,
            i == count - 1 ? std::numeric_limits<std::int32_t>::max() : groups.GetNailsOfGroup(0, end).y0);
    }
    return slices;
}
} // namespace Verifier
