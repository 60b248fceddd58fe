#pragma once

#include "qdVerifierCore/src/triangulation/BlockCrossings.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace Verifier::Dual
{
/// Of the outline of a stock with a thread in a box, one after another.
struct ThreadCorners
{
    std::vector<Vector> places;
    std::vector<const qdvVertexData*> faces; ///< behind each
    std::vector<std::uint32_t> ofEnds;       ///< the corner beside each
};

/// For the ends of nails around the box. In flanks and chamfers that taper off, none of them may tell the corners.
std::optional<ThreadCorners> FindThreadCorners(const qdvExtFieldWorkpiece& stock, const SweptPlaces& swept,
    const std::vector<const Crossing*>& ends, const geom::TAlignedBox3<float>& box);
} // namespace Verifier::Dual
