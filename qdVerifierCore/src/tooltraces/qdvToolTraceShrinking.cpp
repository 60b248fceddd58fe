/*
 * Replaces a trace by a part of itself. `Shrink` clamps the limits, and `VisitToolTrace` picks the
 * overload of `Part` for the kind at hand, which builds the shorter trace from positions on the
 * old one. A plain helix trace throws.
 */
#include "qdVerifierCore/src/tooltraces/qdvToolTraceShrinking.h"

#include "foundation/Require.h"
#include "qdVerifierCore/src/tooltraces/VisitToolTrace.h"

#include <algorithm>
#include <cmath>

namespace Verifier::qdvToolTraceShrinking
{
namespace
{
/// The part of a trace from start to end, as a trace of the same kind.
struct Part
{
    float start;
    float end;

    qdvGeneralLinearToolTrace operator()(const qdvGeneralLinearToolTrace& trace) const
    {
        return {trace.GetPositionAt(start), trace.GetPositionAt(end)};
    }

    qdvRevolvedLinearToolTrace operator()(const qdvRevolvedLinearToolTrace& trace) const
    {
        const auto from = trace.GetPositionAt(start);
        const auto to = trace.GetPositionAt(end);
        return {from.position, from.GetAxis(), to.position, to.GetAxis()};
    }

    qdvTwoPointHelixToolTrace operator()(const qdvTwoPointHelixToolTrace& trace) const
    {
        return {trace.GetPositionAt(start), trace.GetCenter(), trace.GetNormal(), trace.GetPositionAt(end)};
    }

    qdvSweepHelixToolTrace operator()(const qdvSweepHelixToolTrace& trace) const
    {
        // These values grow evenly along the trace: from 0.25 to 0.75, a height of 10 becomes 5.
        const float share = end - start;
        return {trace.GetPositionAt(start), trace.GetCenter(), trace.GetNormal(), trace.GetSweepAngle() * share,
            trace.GetHeight() * share, trace.GetRadiusChange() * share};
    }

    qdvThreadToolTrace operator()(const qdvThreadToolTrace& trace) const
    {
        qdvThreadToolTrace::Data data = trace.GetData();
        data.hasSpindleAngles = true;
        data.stockStart = trace.GetPositionAt(start);
        data.stockEnd = trace.GetPositionAt(end);
        data.startSpindleAngle = std::lerp(trace.GetData().startSpindleAngle, trace.GetData().endSpindleAngle, start);
        // Reads the angles of the whole trace, because the start in `data` has been overwritten.
        // From 0.25 to 0.75, angles of 0 and 100 become 25 and 75; with the new start, the end
        // would be 81.25.
        data.endSpindleAngle = std::lerp(trace.GetData().startSpindleAngle, trace.GetData().endSpindleAngle, end);
        return qdvThreadToolTrace(data);
    }

    /// It gets its ends from the whole thread: from its own offset they would be off, and neighbours wouldn't meet.
    qdvOldThreadToolTrace operator()(const qdvOldThreadToolTrace& trace) const
    {
        // Without the cast this operator would call itself forever.
        const qdvThreadToolTrace thread = (*this)(static_cast<const qdvThreadToolTrace&>(trace));
        const qdvThreadToolTrace::Data& data = thread.GetData();
        // Further on, more of the thread lies behind, but the first mark comes nearer.
        const float skipped = Length(data.machineStart.position - trace.GetData().machineStart.position);
        // With 2 skipped, an offset of 5 becomes 3 with marks and 7 without.
        qdvOldThreadToolTrace part(data.machineStart, data.machineEnd, trace.GetPitch(),
            trace.GetOffset() + (trace.HasMarks() ? -skipped : skipped), data.spindleAxis, trace.HasMarks());
        // Overwrites just the base class with the thread computed above; what the derived class
        // holds stays as constructed.
        static_cast<qdvThreadToolTrace&>(part) = thread;
        return part;
    }
};
} // namespace

void Shrink(qdvToolTrace& trace, float start, float end)
{
    misc::Require(start <= end, "tStart <= tEnd not assured in qdvToolTraceShrinking::Shrink!");
    const Part part{std::max(start, 0.f), std::min(end, 1.f)};
    // `own` is the same object as `trace`, but const, hence the cast. The part is complete before
    // the assignment begins, so the trace isn't read while it changes.
    VisitToolTrace(
        trace, [&]<class Trace>(const Trace& own) { static_cast<Trace&>(trace) = part(own); },
        [](const qdvHelixToolTrace&)
        { misc::ThrowException("Unknown qdvToolTrace type in qdvToolTraceShrinking::Shrink!"); });
}
} // namespace Verifier::qdvToolTraceShrinking
