/*
 * Describes how a surface moves with the tool, either as one screw motion or as a chain of steps
 * that each keep a fixed orientation. Both follow one chosen point of the tool, the middle, from
 * place to place. For a screw, the position at a share of the step comes from the axis and the
 * arm, which are derived from the turn and the two end places.
 */
#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceStep.h"

#include "qdVerifierCore/SolidIntersection/src/swept/StraightSteps.h"
#include "qdVerifierCore/src/tooltraces/qdvLinearToolTrace.h"

#include <cmath>

namespace Verifier::SI
{
namespace
{
using Vector = ClosedSurface::Vector;
using Quaternion = MATH::Quaternion<double>;

// In radians: 1000 units from the axis, such a turn moves a point by only 0.001.
constexpr double kNoTurn = 1e-6;

Vector GetPlace(const MATH::Frame<float>& frame, const Vector& point)
{
    return Vector(frame.position) + GetRotation(frame).Rotate(point);
}

/// The rotation between two orientations as a vector along its axis, whose length is the angle, in radians up to pi.
Vector GetTurn(const Quaternion& from, const Quaternion& to)
{
    const Quaternion turn = to * from.Conjugated();
    // A quaternion and its negative are the same rotation; the sign with positive w gives the
    // shorter way round.
    const Vector part = Vector{turn.x, turn.y, turn.z} * (turn.w < 0 ? -1 : 1);
    return cadcam::Normalized(part) * (2 * std::atan2(Length(part), std::abs(turn.w)));
}
} // namespace

Quaternion GetRotation(const MATH::Frame<float>& frame)
{
    const MATH::Quaternion<float>& q = frame.rotation;
    return Quaternion{q.w, q.x, q.y, q.z}.Normalized();
}

// The vector from the axis to the middle at the start of the step. The turn must not be zero,
// since the angle is a divisor. For a quarter turn about z that moves the middle by (-1, 1, 0), it
// is (1, 0, 0).
Vector SurfaceStep::GetArm() const
{
    const double angle = Length(turn);
    const Vector axis = turn / angle;
    const Vector way = to - from;
    const Vector aside = way - axis * Dot(way, axis); // a chord of the circle around the axis
    return (aside + Cross(axis, aside) / std::tan(angle / 2)) / -2;
}

MATH::Frame<double> SurfaceStep::GetMiddle(double share) const
{
    if (IsStraight())
        return {from + (to - from) * share, rotation};

    const double angle = Length(turn);
    const Vector axis = turn / angle;
    const Vector part = axis * std::sin(angle * share / 2);
    const Quaternion turned{std::cos(angle * share / 2), part.x, part.y, part.z};
    const Vector arm = GetArm();
    return {from - arm + turned.Rotate(arm) + axis * (Dot(to - from, axis) * share), turned * rotation};
}

geom::TAlignedBox3<float> SurfaceStep::GetBox(double radius) const
{
    // The farthest that the arc gets from its chord: with an arm of 10 and a turn of 60 degrees,
    // about 1.34.
    const double bulge = IsStraight() ? 0 : Length(GetArm()) * (1 - std::cos(Length(turn) / 2));
    using Point = cadcam::qdTPoint3d<float>;
    return geom::TAlignedBox3<float>::Between(Point(from), Point(to)).Grown(static_cast<float>(radius + bulge));
}

std::vector<SurfaceStep> DivideIntoSteps(
    const qdvLinearToolTrace& move, const Vector& middle, double radius, const TurnLimits& limits)
{
    const auto getMiddle = [&](const MATH::Frame<float>& frame) { return GetPlace(frame, middle); };
    const MATH::Frame<float> start = move.GetStartPosition();
    const MATH::Frame<float> end = move.GetEndPosition();
    const double angle = Length(GetTurn(GetRotation(start), GetRotation(end)));
    if (angle <= kNoTurn)
        return {{GetRotation(start), getMiddle(start), getMiddle(end)}};

    // This makes count + 1 steps, the first and last half as long. For a count of 4 they end at
    // 0.125, 0.375, 0.625, 0.875 and 1; each starts where the one before ended, so the path has no
    // gaps.
    const int count = CountTurnSteps(angle, radius, limits);
    std::vector<SurfaceStep> steps;
    for (int i = 0; i <= count; ++i)
    {
        // The tool has this step's orientation at i / count, which lies in the middle between the ends of the step.
        const double endTime = i == count ? 1 : (i + 0.5) / count;
        steps.push_back({GetRotation(move.GetPositionAt(static_cast<float>(i) / static_cast<float>(count))),
            i == 0 ? getMiddle(start) : steps.back().to, getMiddle(move.GetPositionAt(static_cast<float>(endTime)))});
    }
    return steps;
}

SurfaceStep MakeScrew(const qdvLinearToolTrace& move, const Vector& middle)
{
    const MATH::Frame<float> start = move.GetStartPosition();
    const MATH::Frame<float> end = move.GetEndPosition();
    const Vector turn = GetTurn(GetRotation(start), GetRotation(end));
    return {
        GetRotation(start), GetPlace(start, middle), GetPlace(end, middle), Length(turn) > kNoTurn ? turn : Vector{}};
}
} // namespace Verifier::SI
