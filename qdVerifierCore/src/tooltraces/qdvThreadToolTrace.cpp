/*
 * Keeps two views of a thread move in step: the machine moves straight while the spindle turns,
 * and seen from the stock the tool follows a helix. Turning a machine frame back by the spindle
 * angle gives the stock frame, and turning it forward does the reverse. Positions between the ends
 * are interpolated in the machine's view and then turned into the stock's, so both pairs of frames
 * and the angles have to agree.
 */
#include "qdVerifierCore/src/tooltraces/qdvThreadToolTrace.h"

#include "qdVerifierUtil/src/moves/qdvLinearCutInterpolator.h"
#include "qdverifiermath/TVector3.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Verifier
{
namespace
{
/// Of a spiral whose radius changes evenly over the turn.
double SpiralLength(double startRadius, double endRadius, double turn)
{
    constexpr double kSmallestRise = 1e-6;
    const double rise = (endRadius - startRadius) / turn;
    // Without a turn the rise is infinite, or NaN when the radius stays too, and the way is just
    // the difference of the radii.
    if (!std::isfinite(rise))
        return std::abs(endRadius - startRadius);
    // The formula below divides by the rise, so a nearly constant radius counts as an arc: radius
    // 10 over 3.14 radians gives 31.4.
    if (std::abs(rise) <= kSmallestRise)
        return std::abs(turn * startRadius);
    // Here u is the angle from where the spiral would reach the axis, and rise / 2 times this
    // function is the arc length from there.
    const auto lengthFromCenter = [](double u) { return std::asinh(u) + u * std::hypot(u, 1); };
    return std::abs(rise / 2 * (lengthFromCenter(endRadius / rise) - lengthFromCenter(startRadius / rise)));
}
} // namespace

// The angles are negated because the view from the stock undoes the turn of the spindle.
qdvThreadToolTrace::qdvThreadToolTrace(const Frame& machineStart, const Frame& machineEnd, float startSpindleAngle,
    float endSpindleAngle, Axis spindleAxis)
    : m_data{machineStart, Turn(machineStart, spindleAxis, -startSpindleAngle), machineEnd,
          Turn(machineEnd, spindleAxis, -endSpindleAngle), spindleAxis, true, startSpindleAngle, endSpindleAngle}
{
}

qdvThreadToolTrace::qdvThreadToolTrace(const Frame& stockStart, const Frame& stockEnd, Axis spindleAxis)
    : qdvThreadToolTrace(Data{{}, stockStart, {}, stockEnd, spindleAxis})
{
}

void qdvThreadToolTrace::ComputeMachineFrames()
{
    if (!m_data.hasSpindleAngles)
    {
        // Only the difference of the angles matters, so the start gets 0 and both views agree
        // there. The negated angle turns the end back beside the start, so that the machine
        // needn't go around the axis.
        m_data.startSpindleAngle = 0;
        m_data.endSpindleAngle = -math::SignedAngleAroundAxis(
            m_data.stockStart.position, m_data.stockEnd.position, GetAxisVector(m_data.spindleAxis));
    }
    m_data.machineStart = Turn(m_data.stockStart, m_data.spindleAxis, m_data.startSpindleAngle);
    m_data.machineEnd = Turn(m_data.stockEnd, m_data.spindleAxis, m_data.endSpindleAngle);
}

qdvToolTrace::Frame qdvThreadToolTrace::GetPositionAt(float t) const
{
    // The ends come back as they were stored, free of rounding, and a t outside 0 to 1 is clamped
    // to them.
    if (t <= 0)
        return m_data.stockStart;
    if (t >= 1)
        return m_data.stockEnd;
    const Frame machine = VerifierUtil::qdvLinearCutInterpolator(m_data.machineStart, m_data.machineEnd).GetFrame(t);
    return Turn(machine, m_data.spindleAxis, -std::lerp(m_data.startSpindleAngle, m_data.endSpindleAngle, double(t)));
}

float qdvThreadToolTrace::ComputeTipTranslationLength() const
{
    const Vector axis = GetAxisVector(m_data.spindleAxis);
    const Vector start = m_data.stockStart.position;
    const Vector end = m_data.stockEnd.position;
    const double turn = m_data.endSpindleAngle - m_data.startSpindleAngle;
    const double spiral = SpiralLength(Length(Cross(axis, start)), Length(Cross(axis, end)), turn);
    // Unrolled, a helix of constant radius is the hypotenuse of its arc and its way along the
    // axis: 62.83 around and 2 along give 62.86.
    return static_cast<float>(std::hypot(spiral, Dot(axis, end - start)));
}

float qdvThreadToolTrace::GetLargestRadius() const
{
    // The ends suffice, since the distance from a line is largest at an end of a straight move,
    // and turning about that line doesn't change it.
    const Vector axis = GetAxisVector(m_data.spindleAxis);
    return std::max(Length(Cross(axis, m_data.stockStart.position)), Length(Cross(axis, m_data.stockEnd.position)));
}

qdvToolTrace::Frame qdvThreadToolTrace::TurnIntoTurningPlane(const Frame& frame, Axis spindleAxis)
{
    const Vector axis = GetAxisVector(spindleAxis);
    // Shifting the components gives the next axis in the cycle: X leads to Y, Y to Z and Z to X.
    const Vector nextAxis{axis.z, axis.x, axis.y};
    return Turn(frame, spindleAxis, -math::SignedAngleAroundAxis(nextAxis, frame.position, axis));
}

qdvToolTrace::Vector qdvThreadToolTrace::GetAxisVector(Axis axis)
{
    switch (axis)
    {
    case VerifierUtil::X_AXIS:
        return {1, 0, 0};
    case VerifierUtil::Y_AXIS:
        return {0, 1, 0};
    case VerifierUtil::Z_AXIS:
        return {0, 0, 1};
    }
    throw qdcadcamException(qdcadcamError::CoordinateOutOfBounds);
}

qdvToolTrace::Frame qdvThreadToolTrace::Turn(const Frame& frame, Axis axis, double radians)
{
    if (radians == 0)
        return frame;
    // Whole turns are dropped in double precision before the angle is narrowed to float: 629.889
    // radians, a hundred turns and a quarter, become 90 degrees.
    const double turn = std::remainder(radians, 2 * std::numbers::pi);
    const float degrees = static_cast<float>(turn * 180 / std::numbers::pi);
    return Frame{{}, MATH::Quaternion<float>::FromAxisAngle(degrees, GetAxisVector(axis))} * frame;
}
} // namespace Verifier
