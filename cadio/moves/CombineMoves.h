#pragma once

#include "cadio/moves/qdCNCMove.h"
#include "foundation/qdAutoPointer.h"

#include <utility>

namespace cadcam
{
using qdMovePair = std::pair<misc::qdAutoPointer<qdCNCMove>, misc::qdAutoPointer<qdCNCMove>>;

/// The weighted sum of two moves of one kind. Throws for different kinds, and for six-axis and marked moves.
misc::qdAutoPointer<qdCNCMove> CombineMoves(const qdMovePair& moves, double firstWeight, double secondWeight);

/// The move at `part` of the way of length `whole` from the first to the second.
misc::qdAutoPointer<qdCNCMove> InterpolateMove(double part, double whole, const qdMovePair& moves);
} // namespace cadcam
