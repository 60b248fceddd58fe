#pragma once

#include "qdVerifierCore/src/triangulation/NailsInSight.h"
#include "qdVerifierCore/src/triangulation/outline/OutlineCorners.h"

#include <optional>
#include <span>

namespace Verifier::Dual::Outline
{
/// Finds the corners with which a picture shows a small rounding of a turned part: a fillet, as the nose of an insert
/// leaves it, or a rounded edge. Returns nothing where the surface in the cell isn't turned, or has no small rounding.
///
/// Where such a rounding is about as large as the nails are apart, each cell around the axis holds another bit of it.
/// So that the picture has an even ring nevertheless, all cells use the same corners:
/// 1. The nail ends around the cell are turned into the half-plane beside the axis. There they lie on one outline, and
///    tell the centre and the radius of each arc in it.
/// 2. The arc is replaced by faces that touch it. Their angles to the axis are the multiples of a fixed step:
///
///        |                 y: distance from the axis
///        |                 |
///         \  <- faces      |
///          `.__________    +---- x: along the axis
///
/// 3. The cell gets those corners that lie between the faces of its own nail ends.
///
/// - `ends`: the nail ends in the cell, and `box`: the cell.
/// - `spindle`: the number of the stock's axis along which the spindle lies.
std::optional<OutlineCorners> FindFilletCorners(
    NailsInSight& nails, int spindle, std::span<const End> ends, const geom::TAlignedBox3<float>& box);
} // namespace Verifier::Dual::Outline
