/*
 * Cuts a chain of straight movements of one convex solid from the nails. A call first settles
 * whether it can go on from the open end that the former call left, has the segments divided into
 * steps, decides what becomes of the new end, and then cuts the steps singly or as one chain. Both
 * ways share that open end: it must be dealt with before it is replaced. What waits there is cut
 * by a later move or by Flush, and until then ForWaiting tells which part of a nail it concerns.
 */
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorBase.h"

#include <utility>

namespace Verifier
{
using SI::qdvSolidSweep;

namespace
{
// The step's times are multiples of the segment's move vector. For a move by 8 along X, a step
// from 0.25 to 0.5 is reported with tips 2 and 4 beyond the segment's start point.
void ReportStep(
    const SI::StraightStep& step, const qdvRevolvedLinearToolTrace& segment, const qdvNailCallbackCaller& caller)
{
    const auto startTime = static_cast<float>(step.startTime);
    const auto endTime = static_cast<float>(step.endTime);
    const auto getTip = [&segment](float time) { return segment.GetStartPoint() + segment.GetMoveVector() * time; };
    caller.BeginStep({startTime, endTime}, getTip(startTime), getTip(endTime), cadcam::qdTPoint3d<float>(step.axis));
}
} // namespace

// The steps, the end, the sweep and the chain are all built from m_solid, so it must stay declared
// before them. GetNails and GetColumns can be used here because the base StepCutter is complete by
// then.
qdvSolidIntersectorBase::qdvSolidIntersectorBase(const qdvSolidIntersectorStaticOptions& options,
    SI::qdvConvexSolid solid, const Axis& firstAxis, const Axis& secondAxis, const SI::Range<float>& heights,
    Sides sides)
    : qdvSolidIntersectorInterface(options),
      StepCutter({firstAxis, secondAxis, heights, sides, options.m_interleaving}),
      m_solid(std::move(solid)),
      m_steps(m_solid, GetNails()),
      m_end(*this, m_solid, options),
      m_sweep(m_solid),
      m_chain(m_solid, GetColumns())
{
    m_solid.SetSpacing(GetNails().GetSpacing());
    // Extended fields have other nails that show the sides of such a floor.
    m_solid.SetFoot(GetNails().IsHeightField() ? GetNails().GetSpacing() : 0);
}

qdvSolidIntersectionResult qdvSolidIntersectorBase::IntersectChain(std::span<const qdvRevolvedLinearToolTrace> segments,
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
{
    const qdvRevolvedLinearToolTrace& last = segments.back();
    const bool isPlainCut = context.cuts && !context.adds;
    // The context of a movement elsewhere would only know the material around itself.
    if (!isPlainCut || !m_end.IsStartOf(segments.front()))
        Flush();
    m_steps.Divide(segments, m_options, context);
    const std::size_t count = m_steps.Get().size();
    // A chain reports no single steps, so a listening caller rules it out. So does a height field,
    // whose intersector doesn't override CutChainRows.
    const bool areTogether = count > 1 && !GetNails().IsHeightField() && isPlainCut && context.caller.IsEmpty();
    const End end = m_end.Choose(last, stamp, context);
    const bool changed = areTogether ? CutTogether(stamp, context, end) : CutOneByOne(last, stamp, context, end);
    m_end.Leave(last, context);
    // An end that still waits counts as a change if it will cut. The second value tells that some
    // segment needed several steps, as when 3 segments give 5.
    return {changed || m_end.WillCut(), count > segments.size()};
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
        // A step that goes on from the open end leaves out its own start, because CutBefore takes
        // care of that place.
        const std::uint32_t start = m_end.IsStartOf(m_sweep) ? 0u : qdvSolidSweep::Start;
        changed |= m_end.CutBefore(m_sweep, segment, stamp, context);
        // Inner ends wait for the next step; the choice made for the whole move holds for the last
        // step.
        const End ofStep = &step == &steps.back() ? end : End::WaitsForStep;
        const std::uint32_t last = SI::OpenEnd::IsWaiting(ofStep) ? 0u : qdvSolidSweep::End;
        changed |= CutStep(m_sweep, start | qdvSolidSweep::Middle | last, stamp, context);
        // A check that has its answer skips the remaining steps and leaves no end behind.
        const bool isEnough = changed && context.stopsAtFirstHit;
        m_end.Set(m_sweep, stamp, isEnough ? End::IsNone : ofStep);
        if (isEnough)
            break;
    }
    return changed;
}

/// Cuts all steps at once, and then what is left at the end of the last move.
bool qdvSolidIntersectorBase::CutTogether(
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context, End end)
{
    const auto steps = m_steps.Get();
    m_chain.Resize(steps.size());
    const auto chain = m_chain.GetSteps();
    for (std::size_t i = 0; i < steps.size(); ++i)
        m_steps.SetStep(chain[i], steps[i], context);
    if (m_end.IsCountedApart(stamp))
        Flush();
    const bool goesOn = m_end.IsStartOf(chain.front());
    const bool changed = CutChain(m_chain, goesOn, SI::OpenEnd::IsWaiting(end), stamp, context);
    // A first step without a middle part doesn't move, so the old end is cut against the second
    // step. That one exists, since chains have at least two.
    const bool onlyStands = chain.front().GetOwnParts(qdvSolidSweep::Middle) == 0;
    m_end.Cut(context, goesOn ? &chain[onlyStands] : nullptr); // the chain has removed most of it
    // This replaces the old end, so it has to follow the cut above.
    m_end.Set(chain.back(), stamp, end);
    return changed;
}

bool qdvSolidIntersectorBase::Flush()
{
    m_steps.LogCounts();
    return m_end.Flush();
}

void qdvSolidIntersectorBase::ForWaiting(std::int32_t column, std::int32_t row, const Take& take) const
{
    if (const auto waiting = m_end.FindWaiting(GetColumn(column), GetNails().GetRow(row)))
        take(*waiting);
}
} // namespace Verifier
