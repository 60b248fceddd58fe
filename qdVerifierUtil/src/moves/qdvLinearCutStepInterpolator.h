#pragma once

#include "qdVerifierUtil/src/moves/qdvCutStepInterpolator.h"
#include "qdVerifierUtil/src/moves/qdvLinearCutInterpolator.h"

namespace VerifierUtil
{
class qdvLinearCutStepInterpolator : public qdvCutStepInterpolator<qdvLinearCutInterpolator>
{
public:
    /// A move without length has no steps. Throws for a step length that isn't positive.
    qdvLinearCutStepInterpolator(float stepLength, const Frame& start, const Frame& end);
};
} // namespace VerifierUtil
