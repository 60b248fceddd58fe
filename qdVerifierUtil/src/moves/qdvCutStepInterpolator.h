#pragma once

#include "qdVerifierUtil/src/moves/qdvArcCutInterpolator.h"
#include "qdVerifierUtil/src/moves/qdvArcSweepCutInterpolator.h"
#include "qdVerifierUtil/src/moves/qdvLinearCutInterpolator.h"

#include <cstdint>

namespace VerifierUtil
{
/// An interpolator that also hands out the move in equal steps, one after the other.
template <class Interpolator>
class qdvCutStepInterpolator : public Interpolator
{
public:
    using Frame = MATH::Frame<float>;

    std::int32_t GetStepCount() const { return m_stepCount; }

    /// False, and the frames stay as they are, after the last step, which ends at the end of the move.
    bool GetNextStep(Frame& from, Frame& to);

protected:
    explicit qdvCutStepInterpolator(const Interpolator& interpolator)
        : Interpolator(interpolator), m_current(interpolator.GetFrame(0))
    {
    }

    void SetStepCount(double count); ///< rounded up; throws when that is no sound number

private:
    std::int32_t m_stepCount = 0;
    std::int32_t m_step = 0;
    Frame m_current;
};

class qdvLinearCutStepInterpolator : public qdvCutStepInterpolator<qdvLinearCutInterpolator>
{
public:
    /// A move that only turns the tool has one step, and one that does nothing has none. Throws for a step length that
    /// isn't positive.
    qdvLinearCutStepInterpolator(float stepLength, const Frame& start, const Frame& end);
};

class qdvArcCutStepInterpolator : public qdvCutStepInterpolator<qdvArcCutInterpolator>
{
public:
    /// The steps are short enough for all that is given: their length, unless 0, and how far they leave the arc or,
    /// when the chord tolerance is 0, their angle in degrees. There is always one.
    qdvArcCutStepInterpolator(float stepLength, const Frame& start, const Frame& end, const Point& center,
        const Point& normal, float chordTolerance, float largestStepAngle);
};

class qdvArcSweepCutStepInterpolator : public qdvCutStepInterpolator<qdvArcSweepCutInterpolator>
{
public:
    /// The steps are as short as those of an arc.
    qdvArcSweepCutStepInterpolator(float stepLength, const Frame& start, float sweepAngle, const Point& center,
        const Point& normal, float height, float radiusChange, float chordTolerance, float largestStepAngle);
};
} // namespace VerifierUtil
