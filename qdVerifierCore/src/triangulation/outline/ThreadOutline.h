#pragma once

#include "qdVerifierCore/src/triangulation/BlockCrossings.h"
#include "qdVerifierCore/src/triangulation/outline/TurnedEnds.h"

#include <optional>
#include <vector>

namespace Verifier::Dual::Outline
{
inline End MakeEnd(const Crossing& crossing)
{
    return {Vector(crossing.position), Vector(crossing.normal), crossing.data};
}

/// Of the outline of a stock with a thread in a box, one after another.
struct ThreadCorners
{
    std::vector<OfStock> places;
    std::vector<const qdvVertexData*> faces; ///< behind each
    std::vector<std::uint32_t> ofEnds;       ///< the corner beside each
};

/// For the ends of nails around the box. In flanks and chamfers that taper off, none of them may tell the corners. A
/// thread about the spindle may be turned. The sight is as in `BlockSurface`.
std::optional<ThreadCorners> FindThreadCorners(const qdvExtFieldWorkpiece& stock, const SweptPlaces& swept,
    std::span<const End> ends, const geom::TAlignedBox3<float>& box, bool mayBeTurned, std::int32_t& sight);

/// How far along the axis ends lie if they are on a thread. So they follow each other along its outline.
std::vector<double> FindPlacesOnThread(
    const qdvExtFieldWorkpiece& stock, const SweptPlaces& swept, std::span<const End> ends);

/// What an end shows where a thread meets a chamfer, and where it goes on a way out of the material. None elsewhere.
std::optional<End> FindBesideThread(TurnedEnds& ends, bool isWhole, const Vector& way);
} // namespace Verifier::Dual::Outline
