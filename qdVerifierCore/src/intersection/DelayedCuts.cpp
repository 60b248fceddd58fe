/*
 * Keeps cuts in one queue per tool element and later runs each through IntersectMove with the
 * trace, segments and parameters stored for it. AddCut fills the queues, and the performing
 * methods hand a condition to PerformWhile, which drains them from the front.
 * PerformPossibleCutsOfTool chooses between all cuts, those of the tool, and those that are out of
 * its way. The stock is the one last set by AddCut or SetStock, not the one in the stored
 * parameters.
 */
#include "qdVerifierCore/src/intersection/DelayedCuts.h"

#include "foundation/AtEnd.h"
#include "qdVerifierCore/src/intersection/qdSweepBBox.h"
#include "qdVerifierCore/src/intersection/qdvToolMoveSimulationResults.h"
#include "qdVerifierCore/src/nails/qdvNailCallback.h"
#include "qdVerifierCore/src/tooltraces/GetToolElementBehavior.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"
#include "qdVerifierCore/src/tooltraces/qdvToolTraceCloner.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"

#include <algorithm>
#include <iterator>

namespace Verifier
{
namespace
{
using Box = geom::TAlignedBox3<float>;

constexpr float kEndless = 1e30f;

bool IsEndless(const Box& box)
{
    // An invalid box counts as not endless, so its size is never looked at.
    if (!box.IsValid())
        return false;
    const auto size = box.GetSize();
    return std::max({size.x, size.y, size.z}) >= kEndless;
}

/// The part of the element's box that can be within the stock, in tool coordinates.
Box ClipToStock(const Box& element, const qdvWorkpiece& workpiece, const MATH::Frame<float>& position)
{
    // The two boxes may have nothing in common, so callers check the result with `IsValid()`
    // before they use it.
    Box region = qdSweepBBox::TransformBoxByFrame(position.Inverse(), workpiece.GetSpace());
    region.Intersect(element);
    return region;
}
} // namespace

// Holds what is needed to repeat the intersection after the call that simulated the move has
// ended, hence the cloned trace and the counted reference to the move.
struct DelayedCuts::DelayedCut
{
    DelayedCut(const qdvToolMove& move, const qdvToolTrace& trace,
        const qdvMoveIntersection::LinearizedToolTrace& segments, const qdvMoveIntersection::Parameters& parameters)
        : move(&move),
          trace(qdvToolTraceCloner::CloneUnsafe(trace)),
          segments(segments),
          parameters(parameters),
          end(trace.GetEndPosition()),
          region(parameters.toolData->GetToolElementData(parameters.toolElement->GetId()).box)
    {
        // If the stock or the tool turns, also other parts of the element cut.
        if (parameters.spindle.mode == MoveMode::Milling || IsEndless(region))
            region = ClipToStock(region, *parameters.workpiece, end);
    }

    boost::intrusive_ptr<const qdvToolMove> move;
    std::unique_ptr<const qdvToolTrace> trace; ///< the stretch of the move that was simulated
    qdvMoveIntersection::LinearizedToolTrace segments;
    // The callbacks, tool data and tool element that this refers to are used again when the cut is
    // done, so they must still exist then.
    qdvMoveIntersection::Parameters parameters;
    Frame end;
    Box region; ///< the box that the element fills at the end of the cut, in tool coordinates
};

DelayedCuts::Volumes DelayedCuts::GetVolumes() const
{
    // A move appears once for each of its queued cuts, each time with its whole volume, so adding
    // up the entries can count it twice.
    Volumes volumes;
    for (const auto& [element, queue] : m_cuts)
        for (const auto& cut : queue)
            volumes.emplace_back(cut->move, cut->move->GetRemovedVolume());
    return volumes;
}

std::vector<Box> DelayedCuts::GetBoxes() const
{
    std::vector<Box> boxes;
    for (const auto& [element, queue] : m_cuts)
        for (const auto& cut : queue)
            boxes.push_back(qdSweepBBox::TransformBoxByFrame(cut->end, cut->region));
    return boxes;
}

qdvMoveIntersection::LinearizedToolTrace DelayedCuts::GetWholeWay(
    const qdvTool& tool, const qdvMoveIntersection::LinearizedToolTrace& way) const
{
    // Deviation and interval are those of the new way; the queued cuts only contribute their
    // segments, element by element and oldest first.
    qdvMoveIntersection::LinearizedToolTrace whole{{}, way.deviation, way.interval};
    const auto append = [&whole](const auto& pieces)
    { whole.segments.insert(whole.segments.end(), pieces.begin(), pieces.end()); };
    for (const auto& [element, queue] : m_cuts)
        if (element.toolIndex == tool.GetIndex())
            for (const auto& cut : queue)
                append(cut->segments.segments);
    append(way.segments);
    return whole;
}

void DelayedCuts::AddCut(const qdvToolMove& move, const qdvToolTrace& trace,
    const qdvMoveIntersection::LinearizedToolTrace& segments, const qdvMoveIntersection::Parameters& parameters)
{
    m_stock = parameters.workpiece;
    const auto cut = std::make_shared<const DelayedCut>(move, trace, segments, parameters);
    // A new queue starts with one copy of `cut`, so it is never empty. PerformPossibleCutsOfTool
    // relies on that when it calls `back()`.
    const auto [queue, isNew] = m_cuts.try_emplace(parameters.toolElement->GetId(), 1, cut);
    if (!isNew)
        queue->second.push_back(cut);
}

void DelayedCuts::PerformCut(Results& results, const DelayedCut& cut, const qdvFieldInterleaving& slice) const
{
    // PerformWhile still deletes the cut from its queue.
    if (m_isFollowing)
        return;
    qdvMoveIntersection::Parameters parameters = cut.parameters;
    // SetStock may have set another stock since the cut was stored, and the slice is that of the
    // present call.
    parameters.workpiece = m_stock;
    parameters.interleaving = slice;
    for (qdvAbstractNailCallback* callback : *parameters.callbacks)
        callback->BeginDelayedCut(*cut.move);
    const misc::AtEnd end(
        [&]
        {
            for (qdvAbstractNailCallback* callback : *parameters.callbacks)
                callback->EndDelayedCut();
        });
    const qdvMoveIntersection::Result result = qdvMoveIntersection::IntersectMove(*cut.trace, cut.segments, parameters);
    results.changedBox.Extend(result.changedBox);
    results.turnedSpace.Extend(result.turnedSpace);
}

template <class MayCut>
void DelayedCuts::PerformWhile(const MayCut& mayCut, Results& results, const qdvFieldInterleaving& slice)
{
    for (auto entry = m_cuts.begin(); entry != m_cuts.end();)
    {
        Queue& queue = entry->second;
        // Stops at the first cut that must wait, so newer cuts of an element never overtake older
        // ones. With A, B, C queued and only B refused, A is done while B and C stay. A cut leaves
        // the queue after it is done, so it remains there if PerformCut throws.
        for (; !queue.empty() && mayCut(*queue.front()); queue.pop_front())
            PerformCut(results, *queue.front(), slice);
        entry = queue.empty() ? m_cuts.erase(entry) : std::next(entry);
    }
}

void DelayedCuts::PerformAll(Results& results, const qdvFieldInterleaving& slice)
{
    PerformWhile([](const DelayedCut&) { return true; }, results, slice);
}

void DelayedCuts::PerformToolCuts(Results& results, const qdvTool& tool, const qdvFieldInterleaving& slice)
{
    // All cuts in a queue belong to the same element, so this empties a queue completely or leaves
    // it untouched.
    const auto isOfTool = [&tool](const DelayedCut& cut)
    { return cut.parameters.toolElement->GetId().toolIndex == tool.GetIndex(); };
    PerformWhile(isOfTool, results, slice);
}

bool DelayedCuts::IsInTheWay(const DelayedCut& cut, const qdvTool& tool, const VerifierUtil::qdvToolBehavior& behavior,
    const Frame& position, bool isRapid) const
{
    // Leads from the tool's present coordinates to those at the end of the cut. Without rotation,
    // for an end at z = 10 and a position at z = 12, boxes shift by 2: an element box from z = 4
    // to 9 becomes 6 to 11 and no longer overlaps a region from 0 to 5. An invalid region is never
    // in the way, so its cut can be done.
    const Frame toCut = cut.end.Inverse() * position;
    return cut.region.IsValid() &&
           std::ranges::any_of(tool.GetElements(),
               [&](const qdvToolElement& element)
               {
                   if (!GetToolElementBehavior(behavior, element.GetType()).MustNotTouch(isRapid))
                       return false;
                   Box box = cut.parameters.toolData->GetToolElementData(element.GetId()).box;
                   if (IsEndless(box))
                       box = ClipToStock(box, *m_stock, position);
                   return box.IsValid() && qdSweepBBox::TransformBoxByFrame(toCut, box).Overlaps(cut.region);
               });
}

void DelayedCuts::PerformPossibleCutsOfTool(Results& results, const qdvTool& tool,
    const VerifierUtil::qdvToolBehavior& behavior, const Frame& position, bool isRapid,
    const qdvFieldInterleaving& slice)
{
    // Only the newest cut of each queue is compared. A change between rapid and other moves counts
    // like a change of tool, as it can change which elements must not touch.
    const auto isOfOther = [&](const auto& entry) {
        return entry.first.toolIndex != tool.GetIndex() ||
               entry.second.back()->move->GetParameters().isRapid != isRapid;
    };
    const auto hasLeft = [&](const auto& entry)
    {
        const DelayedCut& newest = *entry.second.back();
        const auto way = newest.end.position - position.position;
        // Compares squares to avoid a root: with a snap distance of 0.1, a gap of 0.2 gives 0.04 >
        // 0.01, so the tool has left. Only the position counts here, not the direction of the
        // tool.
        return Dot(way, way) > newest.parameters.snapDistance * newest.parameters.snapDistance;
    };
    // The order matters: once this test fails, all queues belong to this tool, so PerformToolCuts
    // in the next branch empties them all.
    if (std::ranges::any_of(m_cuts, isOfOther)) // other tools' delayed cuts may be in the way of this one
        PerformAll(results, slice);
    else if (std::ranges::any_of(m_cuts, hasLeft))
        PerformToolCuts(results, tool, slice);
    else
        PerformCutsOutOfTheWay(results, tool, behavior, position, isRapid, slice);
}

void DelayedCuts::PerformCutsOutOfTheWay(Results& results, const qdvTool& tool,
    const VerifierUtil::qdvToolBehavior& behavior, const Frame& position, bool isRapid,
    const qdvFieldInterleaving& slice)
{
    PerformWhile(
        [&](const DelayedCut& cut) { return !IsInTheWay(cut, tool, behavior, position, isRapid); }, results, slice);
}
} // namespace Verifier
