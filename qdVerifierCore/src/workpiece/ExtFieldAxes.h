#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

#include <array>

namespace Verifier
{
/// The axes of a grid of nails for a box of stock. The outermost nails lie outside the box, so that none of them runs
/// along one of its sides. The precision is the largest distance of nails. Throws when such a grid can't be built.
std::array<VerifierUtil::qdFieldCoordinateScaling, 3> MakeExtFieldAxes(
    const geom::TAlignedBox3<float>& box, float precision, bool snapToBorder);

/// Whether a box has one side so much shorter than another that no grid can be built for it.
bool IsTooThin(const cadcam::qdTPoint3d<float>& size);
} // namespace Verifier
