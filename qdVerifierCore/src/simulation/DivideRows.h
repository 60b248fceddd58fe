#pragma once

#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"

#include <vector>

namespace Verifier
{
class qdvSimulationList;
class qdvWorkpiece;

/// Gives each of the threads that simulate some moves together the rows of the stock that it cuts.
///
/// On a height field these are neighbours, so that most moves concern only one or two threads, and as many as make all
/// have about the same to do. With nails in three directions each board has rows of its own, and all moves reach those
/// near the top of the stock: there rows are dealt out in turn.
std::vector<qdvFieldInterleaving> DivideRows(const qdvSimulationList& list, std::uint64_t first,
    std::uint64_t stoppingIndex, qdvWorkpiece& workpiece, std::int32_t count);
} // namespace Verifier
