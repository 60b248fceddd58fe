#pragma once

#include "qdVerifierUtil/src/moves/qdvArcSweepCutInterpolator.h"
#include "qdVerifierUtil/src/moves/qdvCutStepInterpolator.h"

namespace VerifierUtil
{
class qdvArcSweepCutStepInterpolator : public qdvCutStepInterpolator<qdvArcSweepCutInterpolator>
{
public:
    /// The steps are as short as those of an arc.
    qdvArcSweepCutStepInterpolator(float stepLength, const Frame& start, float sweepAngle, const Point& center,
        const Point& normal, float height, float radiusChange, float chordTolerance, float largestStepAngle);
};
} // namespace VerifierUtil
