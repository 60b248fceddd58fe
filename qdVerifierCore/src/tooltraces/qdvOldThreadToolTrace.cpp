/*
 * Derives spindle angles and stock frames from the pitch of a thread. The constructor stores the
 * spindle axis and start first, because the computation reads them. The end is brought into the
 * half plane of the start, the way between them gives the angles, and turning both frames back by
 * these gives the stock frames.
 */
#include "qdVerifierCore/src/tooltraces/qdvOldThreadToolTrace.h"

#include "qdverifiermath/qdvReal.h"

#include <cmath>
#include <numbers>

namespace Verifier
{
qdvOldThreadToolTrace::qdvOldThreadToolTrace(
    const Frame& start, const Frame& end, float pitch, float offset, Axis spindleAxis, bool marks)
    : m_end(end), m_pitch(pitch), m_offset(offset), m_marks(marks)
{
    m_data.spindleAxis = spindleAxis;
    m_data.machineStart = start;
    ComputeThreadFrames();
}

bool qdvOldThreadToolTrace::HasPitch() const
{
    return std::abs(m_pitch) > Math::Epsilon();
}

qdvToolTrace::Frame qdvOldThreadToolTrace::GetEndInStartHalfPlane() const
{
    const Vector axis = GetAxisVector(m_data.spindleAxis);
    const Frame& start = m_data.machineStart;
    // The part of the position at right angles to the spindle axis; its direction fixes the half
    // plane.
    const Vector startArm = start.position - axis * Dot(axis, start.position);
    if (startArm == Vector{}) // the start lies in every half plane
        return {m_end.position, start.rotation};

    const float height = Dot(axis, m_end.position);
    const float radius = Length(m_end.position - axis * height);
    // Height and radius of the end stay: about z, a start at (10, 0, 0) and an end at (0, 8, -5)
    // give (8, 0, -5).
    return {axis * height + Normalized(startArm) * radius, start.rotation};
}

void qdvOldThreadToolTrace::ComputeThreadFrames()
{
    m_data.machineEnd = GetEndInStartHalfPlane();
    if (HasPitch())
    {
        // A pitch of 2, an offset of 1 and a way of 4 turn the spindle from -pi to -5 pi.
        const double anglePerLength = -2 * std::numbers::pi / m_pitch;
        const double way = Length(m_data.machineEnd.position - m_data.machineStart.position);
        m_data.startSpindleAngle = m_offset * anglePerLength;
        m_data.endSpindleAngle = (m_offset + way) * anglePerLength;
    }
    m_data.stockStart = Turn(m_data.machineStart, m_data.spindleAxis, -m_data.startSpindleAngle);
    m_data.stockEnd = Turn(m_data.machineEnd, m_data.spindleAxis, -m_data.endSpindleAngle);
}
} // namespace Verifier
