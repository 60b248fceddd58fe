#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <span>

namespace Verifier
{
/// What neighbouring pieces must know of a piece of the surface, so that borders between colours run evenly from one to
/// the other.
struct BorderMargin
{
    std::vector<Dual::Vector> ends; ///< the ends of borders that may go on in another piece
    /// The triangles around those ends and near the sides of the piece; each has corners of its own.
    Dual::Surface surface;
};

using Moves = std::vector<std::array<Dual::Vector, 2>>; ///< each from a place to another

/// Evens borders between colours. They follow the nails beside them, so they have teeth and steps where the surfaces of
/// two tools hardly differ, which nobody sees on a part. In smooth faces their vertices move onto even lines, and
/// crumbs of a few nails get the colour around them. Vertices where the surface ends only make the given moves.
void SmoothBorders(Dual::Surface& surface, float precision, const Moves& moves = {});

/// Does the same for a piece that lies in a box, unless borders end at its sides: then their ends must move first, by
/// `FindMovesOfEnds`.
BorderMargin SmoothInnerBorders(Dual::Surface& piece, const geom::TAlignedBox3<float>& box, float precision);

/// Finds where the ends of borders move that lie in a piece, from the margins of all pieces around. Each of these
/// pieces finds the same moves, so they still fit together.
Moves FindMovesOfEnds(const BorderMargin& piece, std::span<const BorderMargin* const> around, float precision);
} // namespace Verifier
