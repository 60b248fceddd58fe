#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorBase.h"

#include "qdVerifierCore/src/nails/RemovedVolumes.h"
#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"

#include <cmath>
#include <utility>

namespace Verifier
{
using SI::qdvSolidSweep;

namespace
{
/// The context for cutting the end of a movement later. `earlierCuts` and `waiting` only belong to the present call.
IntersectorCallContext MakeEndContext(const IntersectorCallContext& context)
{
    IntersectorCallContext ofEnd = context;
    ofEnd.earlierCuts = nullptr;
    ofEnd.waiting = nullptr;
    return ofEnd;
}

/// Whether the movement is steeper than 45 degrees. Then the next one passes nearly the same nails anyway, and cutting
/// the end of this one later would save nothing.
bool GoesAlongNails(const qdvRevolvedLinearToolTrace& segment)
{
    const auto way = segment.GetMoveVector();
    return std::abs(way.z) > std::hypot(way.x, way.y);
}

void ReportStep(
    const SI::StraightStep& step, const qdvRevolvedLinearToolTrace& segment, const qdvNailCallbackCaller& caller)
{
    const auto startTime = static_cast<float>(step.startTime);
    const auto endTime = static_cast<float>(step.endTime);
    const auto getTip = [&segment](float time) { return segment.GetStartPoint() + segment.GetMoveVector() * time; };
    caller.BeginStep({startTime, endTime}, getTip(startTime), getTip(endTime), cadcam::qdTPoint3d<float>(step.axis));
}
} // namespace

qdvSolidIntersectorBase::qdvSolidIntersectorBase(const qdvSolidIntersectorStaticOptions& options,
    SI::qdvConvexSolid solid, const Axis& firstAxis, const Axis& secondAxis, const SI::Range<float>& heights,
    Sides sides)
    : qdvSolidIntersectorInterface(options),
      StepCutter({firstAxis, secondAxis, heights, sides, options.m_interleaving}),
      m_solid(std::move(solid)),
      m_steps(m_solid, GetNails()),
      m_sweep(m_solid),
      m_last(m_solid),
      m_chain(m_solid, GetColumns()),
      m_lastContext{options.m_interleaving, false, {{}, NailDirection(2, 0)}}
{
    m_solid.SetSpacing(GetNails().GetSpacing());
    // Extended fields have other nails that show the sides of such a floor.
    m_solid.SetFoot(GetNails().IsHeightField() ? GetNails().GetSpacing() : 0);
}

qdvSolidIntersectionResult qdvSolidIntersectorBase::IntersectChain(std::span<const qdvRevolvedLinearToolTrace> segments,
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
{
    FlushUnlessGoingOn(segments.front(), context);
    m_steps.Divide(segments, m_options, context);
    const qdvRevolvedLinearToolTrace& last = segments.back();
    const End end = ChooseEnd(last, stamp, context);
    bool changed = MakeChain(context) ? CutTogether(stamp, context, end) : CutOneByOne(last, stamp, context, end);
    m_lastPoint = last.GetEndPoint();
    m_lastAxis = last.GetEndAxis();
    if (m_end == End::WaitsForMove)
    {
        m_lastContext = MakeEndContext(context);
        changed = changed || MeetsMaterialAtEnd();
    }
    return {changed, m_steps.Get().size() > segments.size()};
}

/// What becomes of the end of a movement. It is usually cut together with the next one. That doesn't pay when drilling,
/// where the end removes nearly everything, nor for a flat tool that moves at right angles to its axis, as the next
/// movement goes no deeper there.
qdvSolidIntersectorBase::End qdvSolidIntersectorBase::ChooseEnd(const qdvRevolvedLinearToolTrace& segment,
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context) const
{
    if (!context.cuts || context.adds)
        return End::IsNone;
    const bool mayWait =
        !context.reportsNails && !m_options.m_applyImmediately && (!stamp.removed || CanCountEnd(segment));
    const bool pays =
        !ToolTraceUtil::IsMovingAlongToolAxis(segment) && !GoesAlongNails(segment) && !SlidesOnFlat(segment);
    return mayWait && pays ? End::WaitsForMove : End::IsCut;
}

/// Cuts the steps of the segment one after another, each together with the end of the one before. Returns whether this
/// move has changed anything, or would have in a check.
bool qdvSolidIntersectorBase::CutOneByOne(const qdvRevolvedLinearToolTrace& segment,
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context, End end)
{
    bool changed = false;
    const auto steps = m_steps.Get();
    for (const SI::StraightStep& step : steps)
    {
        if (steps.size() > 1 && !context.caller.IsEmpty())
            ReportStep(step, segment, context.caller);
        m_steps.SetStep(m_sweep, step, context);
        const std::uint32_t start = GoesOn(m_sweep) ? 0u : qdvSolidSweep::Start;
        if (IsWaiting(m_end))
            changed |= CutLastEnd(segment, stamp, context);
        const End ofStep = &step == &steps.back() ? end : End::WaitsForStep;
        const std::uint32_t parts = start | qdvSolidSweep::Middle | (IsWaiting(ofStep) ? 0u : qdvSolidSweep::End);
        changed |= CutStep(m_sweep, parts, stamp, context);
        KeepLast(m_sweep, stamp, ofStep);
        if (changed && context.stopsAtFirstHit)
        {
            m_end = End::IsNone;
            break;
        }
    }
    return changed;
}

/// Cuts what the last step has left at its end. If `m_sweep` starts there, it removes most of that itself. Returns
/// whether anything changed that belongs to the present move.
bool qdvSolidIntersectorBase::CutLastEnd(const qdvRevolvedLinearToolTrace& segment,
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
{
    const bool isCounted = IsCountedApart(stamp);
    const bool isShared = GoesOn(m_sweep) && !ToolTraceUtil::IsMovingAlongToolAxis(segment) &&
                          (!isCounted || (CanCountEnd(segment) && m_last.FindUpright()));
    const bool changed = CutStep(m_last, qdvSolidSweep::End, m_lastStamp, context, isShared ? &m_sweep : nullptr);
    if (isShared && isCounted)
        CountEnd(stamp, context);
    return changed && m_lastStamp.move == stamp.move;
}

void qdvSolidIntersectorBase::KeepLast(qdvSolidSweep& sweep, const qdvMoveConstantVertexData& stamp, End end)
{
    std::swap(m_last, sweep);
    m_lastStamp = stamp;
    m_end = end;
}

/// Whether a tool with a flat bottom moves within the plane of that bottom, and mostly cuts with it.
bool qdvSolidIntersectorBase::SlidesOnFlat(const qdvRevolvedLinearToolTrace& segment) const
{
    const auto axis = segment.GetStartAxis();
    return m_solid.GetDiscs().front().radius == m_solid.GetLargestRadius() &&
           std::abs(axis.z) > std::hypot(axis.x, axis.y) && ToolTraceUtil::IsMoveWithinToolAxisPlane(segment, 0);
}

bool qdvSolidIntersectorBase::MakeChain(const IntersectorCallContext& context)
{
    const bool isPlainCut = context.cuts && !context.adds && context.caller.IsEmpty();
    const auto steps = m_steps.Get();
    if (steps.size() < 2 || GetNails().IsHeightField() || !isPlainCut)
        return false;
    m_chain.Resize(steps.size());
    for (std::size_t i = 0; i < steps.size(); ++i)
        m_steps.SetStep(m_chain.GetSteps()[i], steps[i], context);
    return true;
}

bool qdvSolidIntersectorBase::CutTogether(
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context, End end)
{
    if (IsCountedApart(stamp))
        Flush();
    const auto chain = m_chain.GetSteps();
    const bool isJoined = GoesOn(chain.front());
    const bool changed = CutChain(m_chain, isJoined, IsWaiting(end), stamp, context);
    if (IsWaiting(m_end)) // the chain has removed most of it
    {
        const bool onlyStands = chain.front().GetOwnParts(qdvSolidSweep::Middle) == 0;
        CutStep(m_last, qdvSolidSweep::End, m_lastStamp, context, isJoined ? &chain[onlyStands] : nullptr);
    }
    KeepLast(chain.back(), stamp, end);
    return changed;
}

/// Whether a movement starts exactly where the last one ended, so that this position has to be cut only once. That
/// doesn't hold if the last one only completed earlier cuts: it skipped all other nails.
bool qdvSolidIntersectorBase::GoesOn(const qdvSolidSweep& sweep) const
{
    const bool isEndKnown = IsWaiting(m_end) || (m_end == End::IsCut && !m_lastStamp.completes);
    return isEndKnown && m_last->GetEnd() == sweep->GetStart() && m_last->GetAxis() == sweep->GetAxis();
}

/// Cuts the end of the last movement, unless this one starts there. The context of a movement elsewhere would only know
/// the material around itself.
void qdvSolidIntersectorBase::FlushUnlessGoingOn(
    const qdvRevolvedLinearToolTrace& segment, const IntersectorCallContext& context)
{
    const bool goesOn =
        context.cuts && !context.adds && segment.GetStartPoint() == m_lastPoint && segment.GetStartAxis() == m_lastAxis;
    if (!goesOn)
        Flush();
}

bool qdvSolidIntersectorBase::Flush()
{
    m_steps.LogCounts();
    const bool changed = m_end == End::WaitsForMove && CutStep(m_last, qdvSolidSweep::End, m_lastStamp, m_lastContext);
    m_end = End::IsNone; // only now, as memory may run out
    return changed;
}

void qdvSolidIntersectorBase::ForWaiting(std::int32_t column, std::int32_t row, const Take& take) const
{
    if (m_end != End::WaitsForMove)
        return;
    const Vector& end = m_last->GetEnd();
    const SI::qdvNailInterval taken = SI::qdvTiltedSolid(m_solid, m_last->GetAxis())
                                          .GetInterval(GetColumn(column) - end.x, GetNails().GetRow(row) - end.y);
    if (!taken.IsEmpty())
        take({static_cast<float>(end.z + taken.low), static_cast<float>(end.z + taken.high)});
}

/// Whether the removed volumes must be counted separately: the two movements belong to different moves, and at least
/// one of these is measured.
bool qdvSolidIntersectorBase::IsCountedApart(const qdvMoveConstantVertexData& next) const
{
    return m_lastStamp.move != next.move && (m_lastStamp.removed || next.removed);
}

bool qdvSolidIntersectorBase::CanCountEnd(const qdvRevolvedLinearToolTrace& segment) const
{
    return GetNails().IsHeightField() && segment.GetStartAxisPosition().IsUpright() &&
           segment.GetEndAxisPosition().IsUpright();
}

/// The next movement also cuts what is left at the end of the last one. This volume is added to the last move and
/// subtracted from the next.
void qdvSolidIntersectorBase::CountEnd(const qdvMoveConstantVertexData& next, const IntersectorCallContext& context)
{
    RemovedVolume ofLast(m_lastStamp);
    RemovedVolume ofNext(next);
    const NailVolumes& volumes = *(ofLast.GetNails() ? ofLast : ofNext).GetNails();
    const double volume = MeasureEnd(m_last, volumes, context.material);
    ofLast.Add(volume);
    ofNext.Add(-volume);
}

bool qdvSolidIntersectorBase::MeetsMaterialAtEnd()
{
    IntersectorCallContext look = m_lastContext;
    look.caller = {{}, look.caller.GetDirection()};
    look.cuts = false;
    look.checks = true;
    look.stopsAtFirstHit = true;
    return CutStep(m_last, qdvSolidSweep::End, m_lastStamp, look);
}
} // namespace Verifier
