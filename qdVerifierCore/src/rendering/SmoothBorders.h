#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <span>

namespace Verifier
{
/// What others must know of a piece of a surface for borders to run evenly from one to another.
struct BorderMargin
{
    std::vector<Dual::Vector> ends; ///< of borders that may go on elsewhere
    Dual::Surface surface;          ///< along these and near the piece's sides; each triangle has corners of its own
};

using Moves = std::vector<std::array<Dual::Vector, 2>>; ///< from a place to another

/// Borders between colours follow the nails beside them. Where surfaces of two tools hardly differ, that leaves teeth
/// and steps, which nobody sees on a part: in smooth faces borders run evenly. Where the surface ends, places only make
/// the moves that they are told.
void SmoothBorders(Dual::Surface& surface, float precision, const Moves& moves = {});

/// The same for a piece that lies in a box, unless borders end there: these ends have to move first.
BorderMargin SmoothInnerBorders(Dual::Surface& piece, const geom::TAlignedBox3<float>& box, float precision);

/// Of ends that lie in a piece, by the margins of all pieces around, too: each of them finds the same.
Moves FindMovesOfEnds(const BorderMargin& piece, std::span<const BorderMargin* const> around, float precision);
} // namespace Verifier
