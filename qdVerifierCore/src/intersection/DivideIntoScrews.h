#pragma once

#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvInterpolationInterval.h"

#include <vector>

namespace Verifier::qdvMoveIntersection
{
struct Parameters;

/// A piece of a movement that is replaced by a screw motion: the tool turns evenly about an axis and moves evenly along
/// it.
struct ScrewPiece
{
    qdvGeneralLinearToolTrace ends;
    qdvInterpolationInterval interval; ///< the part of the movement
};

/// Divides a movement into screw motions. Without a change of orientation there is one piece. A thread at a constant
/// distance from the spindle is divided into quarter turns. All others get as many pieces as the tolerance needs.
std::vector<ScrewPiece> DivideIntoScrews(const qdvToolTrace& way, float tolerance);

/// The allowed error of the pieces of a thread, and of meshes that imitate round tools.
float GetScrewTolerance(const Parameters& parameters);
} // namespace Verifier::qdvMoveIntersection
