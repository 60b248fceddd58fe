#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/tooltraces/VisitToolTrace.h"
#include "qdVerifierUtil/src/moves/qdvArcCutInterpolator.h"
#include "qdVerifierUtil/src/moves/qdvArcSweepCutInterpolator.h"

#include <cmath>

namespace Verifier::ToolTraceUtil
{
namespace
{
constexpr float kRounding = 1e-6f;

bool KeepsAxis(const qdvRevolvedLinearToolTrace& trace)
{
    const qdvToolTrace::Vector turn = Cross(trace.GetStartAxis(), trace.GetEndAxis());
    return Dot(turn, turn) < kRounding * kRounding && Dot(trace.GetStartAxis(), trace.GetEndAxis()) > 0;
}
} // namespace

bool IsHelixThreadCut(const qdvToolTrace& trace)
{
    return VisitToolTrace(
        trace, [](const qdvThreadToolTrace&) { return true; },
        [](const qdvOldThreadToolTrace& thread) { return !thread.HasMarks() && thread.HasPitch(); },
        [](const qdvToolTrace&) { return false; });
}

float ComputeTipTranslationLength(const qdvToolTrace& trace)
{
    return VisitToolTrace(
        trace, [](const qdvLinearToolTrace& linear) { return Length(linear.GetMoveVector()); },
        [](const qdvTwoPointHelixToolTrace& helix) { return helix.MakeInterpolator().GetLength(); },
        [](const qdvSweepHelixToolTrace& helix) { return helix.MakeInterpolator().GetLength(); },
        [](const qdvThreadToolTrace& thread) { return thread.ComputeTipTranslationLength(); },
        [](const qdvHelixToolTrace&) -> float
        { misc::ThrowException("Unknown tool-trace in ComputeTipTranslationLength!"); });
}

bool IsMovingAlongToolAxis(const qdvRevolvedLinearToolTrace& trace)
{
    const qdvToolTrace::Vector sideways = Cross(trace.GetMoveVector(), trace.GetStartAxisPosition().axis);
    return KeepsAxis(trace) && Dot(sideways, sideways) <= kRounding;
}

bool IsMoveWithinToolAxisPlane(const qdvRevolvedLinearToolTrace& trace, float tolerance)
{
    const qdvToolTrace::Vector axis = trace.GetStartAxisPosition().axis;
    return KeepsAxis(trace) && std::abs(Dot(trace.GetStartPoint(), axis) - Dot(trace.GetEndPoint(), axis)) <= tolerance;
}
} // namespace Verifier::ToolTraceUtil
