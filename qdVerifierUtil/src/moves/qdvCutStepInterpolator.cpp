/*
 * Cuts a move into equal shares of t and hands them out one by one. The constructors first build
 * the interpolator, then derive a step count from its length, sweep and radius. Until
 * `SetStepCount` has run the count is 0, and `GetNextStep` hands out nothing.
 */
#include "qdVerifierUtil/src/moves/qdvCutStepInterpolator.h"

#include "foundation/Require.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace VerifierUtil
{
namespace
{
/// The angle of a chord that leaves its arc by the tolerance.
double ChordAngle(double tolerance, double radius)
{
    // Points can't be told apart any closer, and the steps must stay countable.
    const double finest = radius * std::numeric_limits<float>::epsilon();
    // A chord of angle a leaves its arc by radius * (1 - cos(a / 2)), solved here for a. Radius 10
    // and tolerance 0.01 give about 0.0894 radians, so a full turn takes 71 steps. The limit of -1
    // keeps `acos` defined for tolerances beyond the diameter.
    return 2 * std::acos(std::max(-1., 1 - std::max(tolerance, finest) / radius));
}

struct ArcSteps
{
    float stepLength;
    float chordTolerance;
    float largestStepAngle;
};

double CountArcSteps(const ArcSteps& steps, double sweep, double length, double largestRadius)
{
    const double angle = steps.chordTolerance > 0 && largestRadius > 0
                             ? ChordAngle(steps.chordTolerance, largestRadius)
                             : steps.largestStepAngle * std::numbers::pi / 180;
    constexpr float kNoStepLength = 1e-6f;
    // The strictest demand wins, and the 1 keeps a step even for an arc without sweep or length.
    return std::max({1., angle > 0 ? std::abs(sweep) / angle : 0,
        std::abs(steps.stepLength) > kNoStepLength ? length / steps.stepLength : 0});
}
} // namespace

template <class Interpolator>
void qdvCutStepInterpolator<Interpolator>::SetStepCount(double count)
{
    // A count that is no number fails these comparisons too, so the cast below never meets a value
    // it can't hold.
    misc::Require(count >= 0 && count < std::numeric_limits<std::int32_t>::max(),
        "VerifierUtil::qdvCutStepInterpolator::SetStepCount: The steps of a cut can't be counted!");
    constexpr double kWithoutRounding = 1 - 1e-6; // 90 degrees in steps of 1 are 90 steps
    m_stepCount = static_cast<std::int32_t>(std::ceil(count * kWithoutRounding));
}

template <class Interpolator>
bool qdvCutStepInterpolator<Interpolator>::GetNextStep(Frame& from, Frame& to)
{
    if (m_step >= m_stepCount)
        return false;
    ++m_step;
    from = m_current;
    // Each frame comes from the step's index, not from adding up, so errors don't pile up and the
    // last t is exactly 1.
    to = m_current = this->GetFrame(static_cast<float>(m_step) / static_cast<float>(m_stepCount));
    return true;
}

// The member templates are defined only here, so an interpolator of another kind needs its own
// line.
template class qdvCutStepInterpolator<qdvLinearCutInterpolator>;
template class qdvCutStepInterpolator<qdvArcCutInterpolator>;
template class qdvCutStepInterpolator<qdvArcSweepCutInterpolator>;

qdvLinearCutStepInterpolator::qdvLinearCutStepInterpolator(float stepLength, const Frame& start, const Frame& end)
    : qdvCutStepInterpolator(qdvLinearCutInterpolator(start, end))
{
    misc::Require(stepLength > 0, "VerifierUtil::qdvLinearCutStepInterpolator::qdvLinearCutStepInterpolator: "
                                  "The step length must be positive!");
    const double least = start.rotation == end.rotation ? 0 : 1;
    SetStepCount(std::max<double>(GetLength() / stepLength, least));
}

qdvArcCutStepInterpolator::qdvArcCutStepInterpolator(float stepLength, const Frame& start, const Frame& end,
    const Point& center, const Point& normal, float chordTolerance, float largestStepAngle)
    : qdvCutStepInterpolator(qdvArcCutInterpolator(start, end, center, normal))
{
    const float radius = GetLargestRadius();
    // The length is taken at the larger radius, so on a spiral no step's arc is too long.
    SetStepCount(
        CountArcSteps({stepLength, chordTolerance, largestStepAngle}, GetSweep(), GetSweep() * radius, radius));
}

qdvArcSweepCutStepInterpolator::qdvArcSweepCutStepInterpolator(float stepLength, const Frame& start, float sweepAngle,
    const Point& center, const Point& normal, float height, float radiusChange, float chordTolerance,
    float largestStepAngle)
    : qdvCutStepInterpolator(qdvArcSweepCutInterpolator(start, sweepAngle, center, normal, height, radiusChange))
{
    SetStepCount(CountArcSteps({stepLength, chordTolerance, largestStepAngle}, sweepAngle * std::numbers::pi / 180,
        GetLength(), GetLargestRadius()));
}
} // namespace VerifierUtil
