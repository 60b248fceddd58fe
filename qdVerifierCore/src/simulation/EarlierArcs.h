#pragma once

#include "qdVerifierCore/src/names/Declarations.h"

#include <cstdint>

namespace Verifier
{
class qdvMoveList;

/// How deep a rapid move, or one that the host only asks about, may go into the material for the sake of arcs: most
/// are cut as straight pieces, which leave a film where the tool has been between their ends. Zero if the move neither
/// starts nor ends there. The tool is given by its index, and only moves before `next` count.
float FindFilmOfArcs(const qdvToolTrace& trace, std::int64_t tool, const qdvMoveList& moves, std::uint64_t next,
    const qdvWorkpiece& workpiece);
} // namespace Verifier
