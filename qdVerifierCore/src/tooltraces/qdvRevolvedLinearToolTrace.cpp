#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"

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

void qdvRevolvedLinearToolTrace::AssignFrom(const qdvToolTrace& trace)
{
    const Frame start = trace.GetStartPosition();
    const Frame end = trace.GetEndPosition();
    *this = {start.position, GetAxis(start), end.position, GetAxis(end)};
}

qdvToolTrace::Frame qdvRevolvedLinearToolTrace::GetStartPosition() const
{
    return {m_startPoint, MATH::Quaternion<float>::FromDirection(m_startAxis)};
}

qdvToolTrace::Frame qdvRevolvedLinearToolTrace::GetEndPosition() const
{
    return {m_endPoint, MATH::Quaternion<float>::FromDirection(m_endAxis)};
}
} // namespace Verifier
