#pragma once

#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedRegion.h"

#include <limits>

namespace Verifier
{
/// Creates the region from a host's profile: a contour of lines and arcs, or several of them, which are united. Each is
/// closed, or ends on the axis at both ends. Throws if the profile makes no sense. Who only needs the region up to some
/// distance from the origin gets it as exact as if the profile didn't reach farther.
SI::qdvRevolvedRegion CreateRevolvedRegion(
    const cadcam::qd2dContour<float>& profile, double reach = std::numeric_limits<double>::infinity());
} // namespace Verifier
