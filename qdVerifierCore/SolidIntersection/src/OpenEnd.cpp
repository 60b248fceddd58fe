#include "qdVerifierCore/SolidIntersection/src/OpenEnd.h"

#include "qdVerifierCore/src/nails/RemovedVolumes.h"
#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"

#include <cmath>
#include <utility>

namespace Verifier::SI
{
namespace
{
/// Whether the movement is steeper than 45 degrees. Then the next one passes nearly the same nails anyway, and cutting
/// the end of this one later would save nothing.
bool GoesAlongNails(const qdvRevolvedLinearToolTrace& segment)
{
    const auto way = segment.GetMoveVector();
    return std::abs(way.z) > std::hypot(way.x, way.y);
}

/// Whether a tool with a flat bottom moves within the plane of that bottom, and mostly cuts with it.
bool SlidesOnFlat(const qdvConvexSolid& solid, const qdvRevolvedLinearToolTrace& segment)
{
    const auto axis = segment.GetStartAxis();
    return solid.GetDiscs().front().radius == solid.GetLargestRadius() &&
           std::abs(axis.z) > std::hypot(axis.x, axis.y) && ToolTraceUtil::IsMoveWithinToolAxisPlane(segment, 0);
}
} // namespace

OpenEnd::OpenEnd(StepCutter& cutter, const qdvConvexSolid& solid, const qdvSolidIntersectorStaticOptions& options)
    : m_cutter(cutter),
      m_solid(solid),
      m_mayWait(!options.m_applyImmediately),
      m_step(solid),
      m_context{options.m_interleaving, false, {{}, NailDirection(2, 0)}}
{
}

/// To wait doesn't pay when drilling, where the end removes nearly everything, nor for a flat tool that moves at right
/// angles to its axis, as the next movement goes no deeper there.
OpenEnd::State OpenEnd::Choose(const qdvRevolvedLinearToolTrace& segment, const qdvMoveConstantVertexData& stamp,
    const IntersectorCallContext& context) const
{
    if (!context.cuts || context.adds)
        return State::IsNone;
    const bool mayWait = m_mayWait && !context.reportsNails && (!stamp.removed || CanMeasure(segment));
    const bool pays =
        !ToolTraceUtil::IsMovingAlongToolAxis(segment) && !GoesAlongNails(segment) && !SlidesOnFlat(m_solid, segment);
    return mayWait && pays ? State::WaitsForMove : State::IsCut;
}

/// That doesn't hold if the last step only completed earlier cuts: it skipped all other nails.
bool OpenEnd::IsStartOf(const qdvSolidSweep& step) const
{
    const bool isKnown = IsWaiting(m_state) || (m_state == State::IsCut && !m_stamp.completes);
    return isKnown && m_step->GetEnd() == step->GetStart() && m_step->GetAxis() == step->GetAxis();
}

bool OpenEnd::Cut(const IntersectorCallContext& context, const qdvSolidSweep* next)
{
    return IsWaiting(m_state) && m_cutter.CutStep(m_step, qdvSolidSweep::End, m_stamp, context, next);
}

bool OpenEnd::CutBefore(const qdvSolidSweep& next, const qdvRevolvedLinearToolTrace& segment,
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
{
    if (!IsWaiting(m_state))
        return false;
    const bool isCounted = IsCountedApart(stamp);
    const bool isShared = IsStartOf(next) && !ToolTraceUtil::IsMovingAlongToolAxis(segment) &&
                          (!isCounted || (CanMeasure(segment) && m_step.FindUpright()));
    const bool changed = Cut(context, isShared ? &next : nullptr);
    if (isShared && isCounted)
        Count(stamp, context);
    return changed && m_stamp.move == stamp.move;
}

/// Whether the volume at the end can be measured for its own move, though the next one removes it.
bool OpenEnd::CanMeasure(const qdvRevolvedLinearToolTrace& segment) const
{
    return m_cutter.GetNails().IsHeightField() && segment.GetStartAxisPosition().IsUpright() &&
           segment.GetEndAxisPosition().IsUpright();
}

/// The next movement also cuts what is left at the end of the last one. This volume is added to the last move and
/// subtracted from the next.
void OpenEnd::Count(const qdvMoveConstantVertexData& next, const IntersectorCallContext& context)
{
    RemovedVolume ofLast(m_stamp);
    RemovedVolume ofNext(next);
    const NailVolumes& volumes = *(ofLast.GetNails() ? ofLast : ofNext).GetNails();
    const double volume = m_cutter.MeasureEnd(m_step, volumes, context.material);
    ofLast.Add(volume);
    ofNext.Add(-volume);
}

bool OpenEnd::Flush()
{
    const bool changed = m_state == State::WaitsForMove && Cut(m_context);
    m_state = State::IsNone; // only now, as memory may run out
    return changed;
}

void OpenEnd::Set(qdvSolidSweep& step, const qdvMoveConstantVertexData& stamp, State state)
{
    std::swap(m_step, step);
    m_stamp = stamp;
    m_state = state;
}

void OpenEnd::Leave(const qdvRevolvedLinearToolTrace& segment, const IntersectorCallContext& context)
{
    m_point = segment.GetEndPoint();
    m_axis = segment.GetEndAxis();
    if (m_state != State::WaitsForMove)
        return;
    m_context = context;
    m_context.earlierCuts = nullptr;
    m_context.waiting = nullptr;
}

bool OpenEnd::WillCut()
{
    if (m_state != State::WaitsForMove)
        return false;
    IntersectorCallContext look = m_context;
    look.caller = {{}, look.caller.GetDirection()};
    look.cuts = false;
    look.checks = true;
    look.stopsAtFirstHit = true;
    return Cut(look);
}

std::optional<Range<float>> OpenEnd::FindWaiting(double x, double y) const
{
    if (m_state != State::WaitsForMove)
        return {};
    const auto& end = m_step->GetEnd();
    const qdvNailInterval taken = qdvTiltedSolid(m_solid, m_step->GetAxis()).GetInterval(x - end.x, y - end.y);
    if (taken.IsEmpty())
        return {};
    return Range<float>{static_cast<float>(end.z + taken.low), static_cast<float>(end.z + taken.high)};
}
} // namespace Verifier::SI
