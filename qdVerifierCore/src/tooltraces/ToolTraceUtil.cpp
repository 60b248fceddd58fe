/*
 * Answers questions about traces, either through VisitToolTrace, with a function for each kind or
 * family of kinds, or from the start and end of the way. The tests for revolved tools build on
 * AreParallelSameDirection and on dot and cross products of the axis with the way. Nothing is kept
 * between calls.
 */
#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/tooltraces/VisitToolTrace.h"
#include "qdVerifierUtil/src/moves/qdvArcCutInterpolator.h"
#include "qdVerifierUtil/src/moves/qdvArcSweepCutInterpolator.h"
#include "qdverifiermath/qdvReal.h"

#include <cmath>

namespace Verifier::ToolTraceUtil
{
qdvToolTraceType GetToolTraceType(const qdvToolTrace& trace)
{
    using Type = qdvToolTraceType;
    return VisitToolTrace(
        trace, [](const qdvGeneralLinearToolTrace&) { return Type::GeneralLinear; },
        [](const qdvRevolvedLinearToolTrace&) { return Type::RevolvedLinear; },
        [](const qdvOldThreadToolTrace&) { return Type::OldThread; },
        [](const qdvTwoPointHelixToolTrace&) { return Type::TwoPointHelix; },
        [](const qdvSweepHelixToolTrace&) { return Type::SweepHelix; },
        [](const qdvThreadToolTrace&) { return Type::Thread; },
        [](const qdvHelixToolTrace&) { return Type::UnknownHelix; });
}

bool IsHelixThreadCut(const qdvToolTrace& trace)
{
    // An old thread counts only without marks and with a pitch; kinds other than threads fall to
    // the last function.
    return VisitToolTrace(
        trace, [](const qdvThreadToolTrace&) { return true; },
        [](const qdvOldThreadToolTrace& thread) { return !thread.HasMarks() && thread.HasPitch(); },
        [](const qdvToolTrace&) { return false; });
}

bool TipIsMovingStartOrientationDownwards(const qdvToolTrace& trace, float tolerance, bool normalize)
{
    const auto isDownwards = [&](const qdvToolTrace::Frame& start, const Vector& end)
    { return IsDirectionNotAboveAxis(start.position, end, start.GetAxis(), tolerance, normalize); };
    // A new thread counts as downwards without a test, while an old one is measured between its
    // machine frames.
    return VisitToolTrace(
        trace, [](const qdvThreadToolTrace&) { return true; },
        [&](const qdvOldThreadToolTrace& thread)
        { return isDownwards(thread.GetData().machineStart, thread.GetData().machineEnd.position); },
        [&]<class Trace>(const Trace& other)
        { return isDownwards(other.GetStartPosition(), other.GetEndPosition().position); },
        [](const qdvHelixToolTrace&) -> bool
        { misc::ThrowException("Unknown tool-trace in TipIsMovingStartOrientationDownwards!"); });
}

float ComputeTipTranslationLength(const qdvToolTrace& trace)
{
    // Straight traces give the length of their move vector; for arcs an interpolator measures the
    // curved way.
    return VisitToolTrace(
        trace, [](const qdvLinearToolTrace& linear) { return Length(linear.GetMoveVector()); },
        [](const qdvTwoPointHelixToolTrace& helix) { return helix.MakeInterpolator().GetLength(); },
        [](const qdvSweepHelixToolTrace& helix) { return helix.MakeInterpolator().GetLength(); },
        [](const qdvThreadToolTrace& thread) { return thread.ComputeTipTranslationLength(); },
        [](const qdvHelixToolTrace&) -> float
        { misc::ThrowException("Unknown tool-trace in ComputeTipTranslationLength!"); });
}

bool HasOrientationChange(const qdvToolTrace& trace, float tolerance)
{
    const qdvToolTrace::Frame start = trace.GetStartPosition();
    const qdvToolTrace::Frame end = trace.GetEndPosition();
    // Equal rotations end it here, before rounding in the angles could report a turn at a
    // tolerance of 0.
    if (start.rotation == end.rotation)
        return false;
    // Rolls of 350 and 10 degrees differ by 340 one way round and by 20 the other; the smaller
    // counts.
    const float roll = std::abs(start.GetRollAngleDegrees() - end.GetRollAngleDegrees());
    return Length(end.GetAxis() - start.GetAxis()) > tolerance || std::min(roll, 360 - roll) > tolerance;
}

bool AreParallel(const Vector& a, const Vector& b, float tolerance)
{
    // The length of the cross product grows with both vectors, so the tolerance is the sine of an
    // angle only for vectors of length 1. Opposite vectors pass, and so does a zero vector when
    // the tolerance isn't 0.
    const Vector normal = Cross(a, b);
    return Dot(normal, normal) < tolerance * tolerance;
}

bool AreParallelSameDirection(const Vector& a, const Vector& b, float tolerance)
{
    // The dot product drops opposite directions and zero vectors.
    return AreParallel(a, b, tolerance) && Dot(a, b) > 0;
}

qdvRevolvedTraceClass ClassifyRevolvedTrace(const qdvRevolvedLinearToolTrace& trace)
{
    qdvRevolvedTraceClass result;
    result.constantAxis = AreParallelSameDirection(trace.GetStartAxis(), trace.GetEndAxis(), Math::Epsilon());
    result.axisChanges = !result.constantAxis;
    // A tilted tool leaves axisUp and the planar flags false, even when its axis is constant.
    if (result.constantAxis && trace.GetStartAxisPosition().IsUpright() && trace.GetEndAxisPosition().IsUpright())
    {
        const bool isPlanar = std::abs(trace.GetMoveVector().z) <= Math::Epsilon();
        result.axisUp = trace.GetStartAxis().z > 0;
        result.planarFromAbove = isPlanar && result.axisUp;
        result.planarFromBelow = isPlanar && !result.axisUp;
    }
    return result;
}

bool IsMovingAlongToolAxis(const qdvRevolvedLinearToolTrace& trace)
{
    // Its squared length is what gets compared below, and a move of length 0 passes.
    const Vector sideways = Cross(trace.GetMoveVector(), trace.GetStartAxisPosition().axis);
    return AreParallelSameDirection(trace.GetStartAxis(), trace.GetEndAxis(), Math::Epsilon()) &&
           Dot(sideways, sideways) <= Math::Epsilon();
}

bool IsPlungingAlongToolAxis(const qdvRevolvedLinearToolTrace& trace)
{
    // The axis points away from the tip, so a plunge runs against it; a move of length 0 is no
    // plunge.
    return IsMovingAlongToolAxis(trace) && Dot(trace.GetStartAxisPosition().axis, trace.GetMoveVector()) < 0;
}

bool IsMoveWithinToolAxisPlane(const qdvRevolvedLinearToolTrace& trace, float tolerance)
{
    const Vector axis = trace.GetStartAxisPosition().axis;
    // Compares the heights of both ends along the axis: (0, 0, 5) and (9, 0, 5) with axis (0, 0,
    // 1) give 5 and 5.
    return AreParallelSameDirection(trace.GetStartAxis(), trace.GetEndAxis(), Math::Epsilon()) &&
           std::abs(Dot(trace.GetStartPoint(), axis) - Dot(trace.GetEndPoint(), axis)) <= tolerance;
}

bool IsMoveWithinToolAxisPlane(const qdvToolTrace& trace, float tolerance)
{
    return IsMoveWithinToolAxisPlane(qdvRevolvedLinearToolTrace(trace), tolerance);
}

bool IsDirectionNotAboveAxis(
    const Vector& start, const Vector& end, const Vector& axis, float tolerance, bool normalize)
{
    const Vector way = end - start;
    // The way (3, 0, 4) with axis (0, 0, 1) rises by 4 as it stands and by 0.8 when normalised, so
    // the flag decides whether the tolerance is a length or a slope.
    return Dot(normalize ? Normalized(way) : way, axis) <= tolerance;
}
} // namespace Verifier::ToolTraceUtil
