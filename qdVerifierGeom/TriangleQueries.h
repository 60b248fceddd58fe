#pragma once

#include "qdVerifierGeom/TBox3.h"

#include <array>

namespace Verifier::geom
{
template <class T>
using Triangle = std::array<math::TVector3<T>, 3>;

/// Whether a triangle and a box have a point in common.
bool TestTriangleBoxOverlap(const Triangle<float>& triangle, const TBox3<float>& box);

/// Whether a ray of any direction's length meets the triangle from either side, give or take rounding. One that lies in
/// its plane doesn't.
template <class T>
bool RayHitsTriangle(const math::TVector3<T>& origin, const math::TVector3<T>& direction, const Triangle<T>& triangle);
} // namespace Verifier::geom
