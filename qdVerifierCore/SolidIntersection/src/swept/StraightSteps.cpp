#include "qdVerifierCore/SolidIntersection/src/swept/StraightSteps.h"

#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Verifier::SI
{
TurnLimits GetTurnLimits(float cuttingTolerance, float spacing, float stepAngle)
{
    constexpr double kSmallestError = 1e-4;
    const double error = cuttingTolerance > 0 ? cuttingTolerance : spacing / 2;
    return {stepAngle, std::max(error, kSmallestError)};
}

int CountTurnSteps(double angle, double boundingRadius, const TurnLimits& limits)
{
    constexpr double kMostSteps = 10000;
    // Each step has the axis of its middle. So at its ends, the solid is off by half of the step's angle.
    double count = std::max(1.0, angle * boundingRadius / (2 * limits.error));
    if (limits.largestAngle > 0)
        count = std::max(count, angle / (limits.largestAngle * std::numbers::pi / 180));
    return static_cast<int>(std::ceil(std::min(count, kMostSteps)));
}

void DivideIntoStraightSteps(const qdvRevolvedLinearToolTrace& move, const TurningSolid& solid,
    const TurnLimits& limits, std::vector<StraightStep>& steps)
{
    using Vector = StraightStep::Vector;
    const auto getAxis = [](const qdvPosition& position) { return cadcam::Normalized(Vector(position.axis)); };
    const Vector startAxis = getAxis(move.GetStartAxisPosition());
    const Vector endAxis = getAxis(move.GetEndAxisPosition());
    const Vector start(move.GetStartPoint());
    const Vector end(move.GetEndPoint());
    const auto getPosition = [&](double time, const Vector& axis) -> StraightStep
    {
        const Vector middle = start + (end - start) * time + axis * solid.middle;
        return {axis, middle, middle, time, time};
    };

    constexpr double kSameAxis = 1e-6; // the axes of moves have single precision
    constexpr double kOpposite = 1e-5; // nearer to half a turn, rounding would decide which way is the shorter one
    const Vector change = endAxis - startAxis;
    const bool isTurning = std::max({std::abs(change.x), std::abs(change.y), std::abs(change.z)}) > kSameAxis;
    const bool isReversed = Length(startAxis + endAxis) <= kOpposite;
    if (!isTurning || isReversed)
    {
        const Vector toMiddle = startAxis * solid.middle;
        steps.emplace_back(startAxis, start + toMiddle, end + toMiddle);
        if (isReversed)
            steps.push_back(getPosition(1, endAxis));
        return;
    }

    const double turn = std::atan2(Length(Cross(startAxis, endAxis)), Dot(startAxis, endAxis));
    const auto getAxisAt = [&](double time)
    { return cadcam::Normalized(startAxis * std::sin((1 - time) * turn) + endAxis * std::sin(time * turn)); };
    const int count = CountTurnSteps(turn, solid.reach, limits);
    steps.push_back(getPosition(0, startAxis));
    for (int i = 1; i <= count; ++i)
    {
        const StraightStep last = steps.back();
        const double time = static_cast<double>(i) / count;
        StraightStep next = i == count ? getPosition(1, endAxis) : getPosition(time, getAxisAt(time));

        // The turn between the two positions. Its pivot moves as theirs does, but the solid keeps the axis of the
        // middle.
        const Vector axis = getAxisAt((i - 0.5) / count);
        const double pivot = solid.pivot - solid.middle;
        steps.push_back({axis, last.to + (last.axis - axis) * pivot, next.from + (next.axis - axis) * pivot,
            last.endTime, next.startTime, next.axis - last.axis});
        next.passing = steps.back().to - steps.back().from;
        next.turning = steps.back().turn;
        steps.push_back(next);
    }
}
} // namespace Verifier::SI
