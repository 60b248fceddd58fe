#pragma once

#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedRegion.h"

namespace Verifier
{
/// The region of a profile that a host gives: a contour of lines and arcs, or of such contours, which are united. Each
/// is closed, or open on the axis only. Throws when the profile makes no sense.
SI::qdvRevolvedRegion CreateRevolvedRegion(const cadcam::qd2dContour<float>& profile);
} // namespace Verifier
