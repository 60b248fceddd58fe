/*
 * Reduces a trace to the tips and axes of its two ends, and builds frames from them again. Roll
 * and any curve between the ends are lost on the way.
 */
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"

#include "qdverifiermath/qdvReal.h"

#include <cmath>

namespace Verifier
{
namespace
{
using Vector = qdvToolTrace::Vector;

/// Without an orientation a tool stands upright.
Vector GetAxis(const qdvToolTrace::Frame& frame)
{
    const Vector axis = frame.GetAxis();
    return axis == Vector{} ? Vector{0, 0, 1} : axis;
}
} // namespace

void qdvPosition::CleanDirection()
{
    if (std::abs(axis.x) < Math::Epsilon())
        axis.x = 0;
    if (std::abs(axis.y) < Math::Epsilon())
        axis.y = 0;
    // Must follow the rounding above, which can leave nothing of a tiny axis: (1e-9, 0, 0) ends up
    // as (0, 0, 1).
    if (axis == Vector{})
        axis.z = 1;
}

void qdvRevolvedLinearToolTrace::AssignFrom(const qdvToolTrace& trace)
{
    // Both frames are copied before the assignment, so the trace may be this object itself.
    const Frame start = trace.GetStartPosition();
    const Frame end = trace.GetEndPosition();
    *this = {start.position, GetAxis(start), end.position, GetAxis(end)};
}

qdvToolTrace::Frame qdvRevolvedLinearToolTrace::GetStartPosition() const
{
    // The roll comes from the direction alone, not from the trace that was assigned.
    return {m_startPoint, MATH::Quaternion<float>::FromDirection(m_startAxis)};
}
} // namespace Verifier
