#include "qdVerifierCore/SolidIntersection/src/swept/StraightSteps.h"

#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Verifier::SI
{
namespace
{
using Vector = StraightStep::Vector;

/// From one axis to another one, which doesn't point in the opposite direction, in the plane of both.
class Turn
{
public:
    Turn(const Vector& from, const Vector& to)
        : m_from(from),
          m_to(to),
          m_angle(std::atan2(Length(Cross(from, to)), Dot(from, to))),
          m_isEven(qdDebugSettings::GetSweepDistInterpolation() != 1)
    {
    }

    double GetAngle() const { return m_angle; }

    Vector GetAxis(double angle) const
    {
        return cadcam::Normalized(m_from * std::sin(m_angle - angle) + m_to * std::sin(angle));
    }

    /// When the axis gets there, as a share of the move. Unless it turns evenly, its tip goes evenly along the chord.
    double GetTime(double angle) const
    {
        const double passed = std::sin(angle);
        return m_isEven ? angle / m_angle : passed / (passed + std::sin(m_angle - angle));
    }

private:
    Vector m_from;
    Vector m_to;
    double m_angle;
    bool m_isEven;
};
} // namespace

TurnLimits GetTurnLimits(float cuttingTolerance, float spacing, float stepAngle)
{
    const float setting = qdDebugSettings::Get5xSolidStampingMaxAngle();
    const bool isSet = setting > 0 && setting < qdDebugSettings::kNotSet;
    constexpr double kSmallestError = 1e-4;
    const double error = cuttingTolerance > 0 ? cuttingTolerance : spacing / 2;
    return {isSet ? setting : stepAngle, std::max(error, kSmallestError)};
}

int CountTurnSteps(double angle, double boundingRadius, const TurnLimits& limits)
{
    constexpr double kMostSteps = 10000;
    double count = std::max(1.0, angle * boundingRadius / (2 * limits.error));
    if (limits.largestAngle > 0)
        count = std::max(count, angle / (limits.largestAngle * std::numbers::pi / 180));
    return static_cast<int>(std::ceil(std::min(count, kMostSteps)));
}

void DivideIntoStraightSteps(const qdvRevolvedLinearToolTrace& move, const TurningSolid& solid,
    const TurnLimits& limits, std::vector<StraightStep>& steps)
{
    const auto getAxis = [](const qdvPosition& position) { return cadcam::Normalized(Vector(position.axis)); };
    const Vector startAxis = getAxis(move.GetStartAxisPosition());
    const Vector endAxis = getAxis(move.GetEndAxisPosition());
    const Vector start(move.GetStartPoint());
    const Vector end(move.GetEndPoint());
    const auto stand = [&](double time, const Vector& axis) -> StraightStep
    {
        const Vector middle = start + (end - start) * time + axis * solid.middle;
        return {axis, middle, middle, time, time};
    };
    steps.clear();

    constexpr double kSameAxis = 1e-6;
    const Vector change = endAxis - startAxis;
    const bool isTurning = std::max({std::abs(change.x), std::abs(change.y), std::abs(change.z)}) > kSameAxis;
    const bool isFlipping = Dot(startAxis, endAxis) <= kSameAxis - 1;
    if (!isTurning || isFlipping)
    {
        const Vector toMiddle = startAxis * solid.middle;
        steps.push_back({startAxis, start + toMiddle, end + toMiddle});
        if (isFlipping)
            steps.push_back(stand(1, endAxis));
        return;
    }

    const Turn turn(startAxis, endAxis);
    const int count = CountTurnSteps(turn.GetAngle(), solid.reach, limits);
    const double stepAngle = turn.GetAngle() / count;
    steps.push_back(stand(0, startAxis));
    for (int i = 1; i <= count; ++i)
    {
        const StraightStep last = steps.back();
        const double angle = i * stepAngle;
        const StraightStep next = i == count ? stand(1, endAxis) : stand(turn.GetTime(angle), turn.GetAxis(angle));
        const Vector axis = turn.GetAxis(angle - stepAngle / 2);
        const double pivot = solid.pivot - solid.middle;
        steps.push_back({axis, last.to + (last.axis - axis) * pivot, next.from + (next.axis - axis) * pivot,
            last.endTime, next.startTime, next.axis - last.axis});
        steps.push_back(next);
    }
}
} // namespace Verifier::SI
