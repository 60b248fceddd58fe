#pragma once

#include "geometry2d/Declarations.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvConvexSolid.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <vector>

namespace Verifier::SI
{
using ConvexSolids = std::vector<qdvConvexSolid>;

/// Divides what a profile bounds, radius in x and height in y, into convex solids, from the bottom to the top. Only
/// what rises counts. Concave arcs become straight walls that stay within the tolerance. Neighbours overlap if they
/// can.
ConvexSolids DivideProfile(const cadcam::qd2dContour<double>& profile, double tolerance, double overlap);

/// All that is no farther than a distance above 0 from the solid.
qdvConvexSolid Grow(const qdvConvexSolid& solid, double distance);

/// What of a solid lies above a height. A solid that would vanish stays as it is.
qdvConvexSolid CutBottom(const qdvConvexSolid& solid, double height);

/// All that is at least that deep inside the solid. A solid that would vanish shrinks less.
qdvConvexSolid Shrink(const qdvConvexSolid& solid, double distance);

/// The solids of a tool element that has grown, or shrunk when the offset is negative. Shrunk elements
/// still reach their neighbours, and grown ones don't reach through a wider one below. Each solid may leave what it
/// meets with no more than the play; together they leave nothing inside the element.
ConvexSolids MakeSolidsOfElement(
    const qdvRevolvedToolElementProfileData& profile, double offset, double tolerance, double play = 0);
} // namespace Verifier::SI
