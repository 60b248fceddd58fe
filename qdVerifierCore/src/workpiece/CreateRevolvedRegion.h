#pragma once

#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedRegion.h"

namespace Verifier
{
/// Creates the region from a host's profile: a contour of lines and arcs, or several of them, which are united. Each is
/// closed, or ends on the axis at both ends. Throws if the profile makes no sense.
SI::qdvRevolvedRegion CreateRevolvedRegion(const cadcam::qd2dContour<float>& profile);
} // namespace Verifier
