#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"
#include "qdverifiermath/Range.h"

#include <array>
#include <optional>

namespace Verifier
{
/// The axes of a grid of nails for a box of space. The outermost nails lie outside the box, so that none of them runs
/// along one of its sides. The precision is the largest distance of nails. Throws when such a grid can't be built.
std::array<VerifierUtil::qdFieldCoordinateScaling, 3> MakeExtFieldAxes(const geom::TAlignedBox3<float>& box,
    float precision, bool snapToBorder, const geom::TAlignedBox3<float>& stock = {});

/// For a stock with room beside it. Its faces are in the middle between two nails: there surfaces and volumes have
/// walls that no nail meets. None if there is no room, or hardly any stock.
std::optional<VerifierUtil::qdFieldCoordinateScaling> FindAxisWithRoom(
    const Range<float>& stock, const Range<float>& space, float precision);

/// Whether a box has one side so much shorter than another that no grid can be built for it.
bool IsTooThin(const cadcam::qdTPoint3d<float>& size);
} // namespace Verifier
