#pragma once

#include "qdVerifierCore/src/triangulation/blocks/BlockCrossings.h"
#include "qdVerifierCore/src/triangulation/outline/TurnedEnds.h"

#include <optional>
#include <vector>

namespace Verifier::Dual::Outline
{
inline End MakeEnd(const Crossing& crossing)
{
    return {Vector(crossing.position), Vector(crossing.normal), crossing.data};
}

/// Finds the corners of the outline in a box. In flanks and chamfers that taper off, the nails around the box may miss
/// them all; the rest of the thread, turned there, tells them.
/// - `ends`: the ends of nails around the box.
/// - `mayBeTurned`: there may be a thread around the spindle.
/// - `sight`: returns how far away nails were asked, see `BlockSurface::sight`.
std::optional<OutlineCorners> FindThreadCorners(const qdvExtFieldWorkpiece& stock, const SweptPlaces& swept,
    std::span<const End> ends, const geom::TAlignedBox3<float>& box, bool mayBeTurned, std::int32_t& sight);

/// How far along the axis ends lie, if they are on a thread. In this order they follow each other along its outline.
std::vector<double> FindPlacesOnThread(
    const qdvExtFieldWorkpiece& stock, const SweptPlaces& swept, std::span<const End> ends);

/// Where a thread meets a chamfer: what an end shows, and where it moves on a way out of the material. Nothing
/// elsewhere.
std::optional<End> FindBesideThread(TurnedEnds& ends, bool isWhole, const Vector& way);
} // namespace Verifier::Dual::Outline
