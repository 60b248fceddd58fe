#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"
#include "qdverifiermath/Range.h"

#include <array>
#include <optional>

namespace Verifier
{
/// Creates the axes of a nail grid for a box. The outermost nails stand outside the box, so that none runs along its
/// sides. `precision` is the greatest distance between nails. Throws if such a grid can't be built.
std::array<VerifierUtil::qdFieldCoordinateScaling, 3> MakeExtFieldAxes(const geom::TAlignedBox3<float>& box,
    float precision, bool snapToBorder, const geom::TAlignedBox3<float>& stock = {});

/// The axis for a stock with free space beside it. The stock's faces lie in the middle between two nails, where
/// surfaces and volumes assume walls that no nail meets. Returns nothing if there is no such space, or hardly any
/// stock.
std::optional<VerifierUtil::qdFieldCoordinateScaling> FindAxisWithRoom(
    const Range<float>& stock, const Range<float>& space, float precision);

/// Whether a box has one side so much shorter than another that no grid can be built for it.
bool IsTooThin(const cadcam::qdTPoint3d<float>& size);
} // namespace Verifier
