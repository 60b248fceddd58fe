#pragma once

#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvInterpolationInterval.h"

#include <vector>

namespace Verifier::qdvMoveIntersection
{
struct Parameters;

/// A piece of a way, on which the tool goes from one frame to the other while it turns evenly about one axis.
struct ScrewPiece
{
    qdvGeneralLinearToolTrace ends;
    qdvInterpolationInterval interval; ///< of the way
};

/// A way on which the tool keeps its orientation is one piece, and a thread on which it keeps its distance from the
/// spindle is made of quarter turns. Others have as many pieces as they need to be followed within the tolerance.
std::vector<ScrewPiece> DivideIntoScrews(const qdvToolTrace& way, float tolerance);

/// How far what stands for a thread, and for the round places of a tool, may be off them.
float GetScrewTolerance(const Parameters& parameters);
} // namespace Verifier::qdvMoveIntersection
