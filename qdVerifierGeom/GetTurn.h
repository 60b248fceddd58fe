#pragma once

#include "qdverifiermath/qdTPoint2d.h"

namespace Verifier::geom
{
/// Where the way from a to b turns on its way to c: 1 to the left, -1 to the right, 0 when the three lie on one line.
/// Never wrong, however close to a line they are; 0 where a coordinate isn't finite.
int GetTurn(
    const cadcam::qdTPoint2d<double>& a, const cadcam::qdTPoint2d<double>& b, const cadcam::qdTPoint2d<double>& c);
} // namespace Verifier::geom
