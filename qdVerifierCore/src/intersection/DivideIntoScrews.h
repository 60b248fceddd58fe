#pragma once

#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvInterpolationInterval.h"

#include <vector>

namespace Verifier::qdvMoveIntersection
{
struct Parameters;

/// A piece of a thread, on which the tool goes from one frame to the other while it turns evenly about one axis.
struct ScrewPiece
{
    qdvGeneralLinearToolTrace ends;
    qdvInterpolationInterval interval; ///< of the move
};

/// A thread whose tool keeps its distance from the spindle is made of quarter turns. Any other has more pieces, which
/// leave it by the tolerance at most.
std::vector<ScrewPiece> DivideIntoScrews(const qdvToolTrace& thread, float tolerance);

/// How far what stands for a thread and for the round places of a tool there may be off them.
float GetThreadTolerance(const Parameters& parameters);
} // namespace Verifier::qdvMoveIntersection
