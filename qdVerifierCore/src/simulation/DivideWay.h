#pragma once

#include "qdVerifierCore/src/tooltraces/LinearizedToolTrace.h"

#include <vector>

namespace Verifier::qdvMoveSimulation
{
/// Divides a way, given by pieces of the same duration, where the tool turns between down and up along its axis.
/// Returns the ends of the parts as shares of the way, from 0 to 1; none when there is only one part.
std::vector<float> DivideWay(const std::vector<qdvGeneralLinearToolTrace>& pieces);

/// The pieces of a way on which the axis of a mill turns: along the chord from one direction to the other, thus faster
/// in the middle. They are so short that this makes no difference on them.
std::vector<qdvGeneralLinearToolTrace> FollowTurn(const qdvGeneralLinearToolTrace& way);

/// What lies between two times of a way, given as shares of it.
qdvMoveIntersection::LinearizedToolTrace GetStretch(
    const qdvMoveIntersection::LinearizedToolTrace& way, float start, float end);
} // namespace Verifier::qdvMoveSimulation
