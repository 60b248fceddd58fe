#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/ContactPassages.h"
#include "qdVerifierCore/SolidIntersection/src/swept/MovingSolid.h"
#include "qdVerifierCore/SolidIntersection/src/swept/StepScanner.h"

namespace Verifier::SI
{
/// What the search for extremes knows about a block of neighbouring nails.
struct ExtremeSearchInput
{
    const MovingSolid& solid;
    const ContactPassages& passages;
    const StepScanner::Scan& scan;
    std::int32_t column; ///< of the first nail
    double timeError;    ///< how far the times of contacts may be off
    bool hasUpperSide;
};

/// Finds how far down and up a turning solid reaches on nails. While it turns, its contact curves tell this only
/// nearly.
///
/// Each sample begins with the time at which its contact passes the nail. Afterwards, its interval contains all that
/// the solid covers of the nail at the times that were tried, and its time is that of the farthest end. Nails without
/// material that could still be reached are given up early.
void FindExtremes(const ExtremeSearchInput& input, NailSamples& samples);
} // namespace Verifier::SI
