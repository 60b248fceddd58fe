#pragma once

#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"

#include <vector>

namespace Verifier
{
class qdvFieldWorkpiece;
class qdvSimulationList;

/// Gives each of the threads that simulate some moves together neighbouring rows of a height field, so that most moves
/// concern only one or two threads; and as many as make all have about the same to do. The last one takes all that
/// follow.
std::vector<qdvFieldInterleaving> DivideRows(const qdvSimulationList& list, std::uint64_t first,
    std::uint64_t stoppingIndex, qdvFieldWorkpiece& workpiece, std::int32_t count);
} // namespace Verifier
