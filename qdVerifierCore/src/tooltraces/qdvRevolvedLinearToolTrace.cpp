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

Vector ToXBoard(const Vector& v)
{
    return {v.y, v.z, v.x};
}

Vector ToYBoard(const Vector& v)
{
    return {v.z, v.x, v.y};
}
} // namespace

void qdvRevolvedLinearToolTrace::AssignFrom(const qdvToolTrace& trace)
{
    const Frame start = trace.GetStartPosition();
    const Frame end = trace.GetEndPosition();
    *this = {start.position, GetAxis(start), end.position, GetAxis(end)};
}

qdvRevolvedLinearToolTrace::qdvRevolvedLinearToolTrace(const qdvRevolvedLinearToolTrace& trace, float offset)
    : qdvRevolvedLinearToolTrace(trace)
{
    m_startPoint.z += offset;
    m_endPoint.z += offset;
}

qdvRevolvedLinearToolTrace::qdvRevolvedLinearToolTrace(const qdvRevolvedLinearToolTrace& trace, X)
    : qdvRevolvedLinearToolTrace(ToXBoard(trace.m_startPoint), ToXBoard(trace.m_startAxis), ToXBoard(trace.m_endPoint),
          ToXBoard(trace.m_endAxis))
{
}

qdvRevolvedLinearToolTrace::qdvRevolvedLinearToolTrace(const qdvRevolvedLinearToolTrace& trace, Y)
    : qdvRevolvedLinearToolTrace(ToYBoard(trace.m_startPoint), ToYBoard(trace.m_startAxis), ToYBoard(trace.m_endPoint),
          ToYBoard(trace.m_endAxis))
{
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
