#pragma once

#include "qdVerifierCore/src/triangulation/CellPatches.h"
#include "qdVerifierCore/src/triangulation/PlaneSum.h"

#include <optional>
#include <span>

namespace Verifier::Dual
{
struct HiddenWalls
{
    std::int32_t sight = 0;        ///< as in `BlockSurface`
    std::optional<Crossing> end{}; ///< one that the patch itself doesn't have; an exit if it ends a crest
    bool isStep = false;           ///< the patch has two levels, which one vertex can't show
};

/// Adds the walls at a patch of surface in a cell that no nail across them meets, since they are lower than the nails'
/// distance: steps, and the ends of thin wedges. Nails along such a wall only tell that it is there; how it runs past
/// those around tells its place.
///
/// The cell counts from the block's first grid point.
HiddenWalls AddHiddenWalls(const qdvExtFieldWorkpiece& stock, const Place& firstPoint, const BlockCrossings& crossings,
    const Place& cell, std::span<const CrossingCorner> patch, PlaneSum& planes);
} // namespace Verifier::Dual
