#pragma once

#include "qdVerifierCore/src/triangulation/CellPatches.h"
#include "qdVerifierCore/src/triangulation/PlaneSum.h"

#include <optional>
#include <span>

namespace Verifier
{
class SweptPlaces;
}

namespace Verifier::Dual
{
/// At a patch of surface in a cell, walls that no nail across them meets, since they are lower than the nails'
/// distance: steps, and the ends of thin wedges. Nails along such a wall only tell that it is there; how it runs past
/// those around tells its place.
struct HiddenWalls
{
    PlaneSum planes{};
    std::int32_t sight = 0;        ///< as in `BlockSurface`
    std::optional<Crossing> end{}; ///< one that the patch itself doesn't have; an exit if it ends a crest
};

/// The patch may be alone in its cell. The size of a face is 0 along its normal. What moves have left tells more.
HiddenWalls FindHiddenWalls(const BlockCrossings& crossings, const Place& cell, std::span<const CrossingCorner> patch,
    bool isAlone, const Place& size = {1, 1, 1}, SweptPlaces* swept = nullptr);
} // namespace Verifier::Dual
