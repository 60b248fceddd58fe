#pragma once

#include "qdVerifierUtil/src/moves/qdvArcCutInterpolator.h"
#include "qdVerifierUtil/src/moves/qdvCutStepInterpolator.h"

namespace VerifierUtil
{
class qdvArcCutStepInterpolator : public qdvCutStepInterpolator<qdvArcCutInterpolator>
{
public:
    /// The steps are short enough for all that is given: their length, unless 0, and how far they leave the arc or,
    /// when the chord tolerance is 0, their angle in degrees. There is always one.
    qdvArcCutStepInterpolator(float stepLength, const Frame& start, const Frame& end, const Point& center,
        const Point& normal, float chordTolerance, float largestStepAngle);
};
} // namespace VerifierUtil
