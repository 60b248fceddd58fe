#pragma once

#include "geometry2d/Declarations.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvConvexSolid.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <vector>

namespace Verifier::SI
{
using ConvexSolids = std::vector<qdvConvexSolid>;

/// Divides a solid of revolution into convex solids, one above the other. The profile has the radius in x and the
/// height in y, and runs from the bottom to the top. It is divided at each concave corner, as only convex solids have
/// simple contact curves:
///
///     |          |
///     | solid 2  |       If possible, the narrower one of two neighbours reaches into the wider one by `overlap`:
///     |          |       a turning move is divided into steps for each solid separately, and no gap must arise
///     |------+---'       between them meanwhile.
///     |  1   |
///     |______|
///
/// Concave arcs become straight walls within the tolerance.
ConvexSolids DivideProfile(const cadcam::qd2dContour<double>& profile, double tolerance, double overlap);

/// The solid with an offset: all points that are at most this distance away from it (a Minkowski sum with a ball).
qdvConvexSolid Grow(const qdvConvexSolid& solid, double distance);

/// The part of a solid above a height. If nothing would be left, the solid stays unchanged.
qdvConvexSolid CutBottom(const qdvConvexSolid& solid, double height);

/// The points that are at least this deep inside the solid. If nothing would be left, it shrinks less.
qdvConvexSolid Shrink(const qdvConvexSolid& solid, double distance);

/// The convex solids of a tool element (flute, shaft, arbor or holder) with an offset, which makes it smaller if it is
/// negative. Smaller elements still reach their neighbours, and larger ones don't protrude below a wider neighbour.
///
/// A solid may leave material on a nail of which it covers no more than `play`. So the solids overlap by at least this
/// much, and together leave nothing inside the element.
ConvexSolids MakeSolidsOfElement(
    const qdvRevolvedToolElementProfileData& profile, double offset, double tolerance, double play = 0);
} // namespace Verifier::SI
